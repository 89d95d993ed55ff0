// Stands in for the script of a signing service: two people, whose PIN is 1234 for Ben and the usual one for Ann. Nothing is
// stored, and nothing is really signed.
(() => {
  const people = {
    ann: { initials: 'AN', identityColor: '#0f6cbd', pin: '58316927' },
    ben: { initials: 'BE', identityColor: '#b1471b', pin: '1234' },
  };
  const passport = (uuid, name) => ({
    uuid,
    claims: { passportName: { tags: { notag: { value: { value: name } } } } },
  });
  const passports = [passport('private', 'Private'), passport('work', 'Town council')];
  const good = (data) => Promise.resolve({ code: 200, data });
  const bad = () => Promise.resolve({ code: '403' });
  const identityOf = (key) => ({ key, authentication: { publicKey: key } });

  // Any pattern will do: no phone will ever scan it.
  const cells = Array.from({ length: 21 * 21 }, (_, index) =>
    (index * 7919) % 13 < 6 ? `M${index % 21} ${Math.floor(index / 21)}h1v1h-1z` : '',
  );
  const code = `<svg xmlns="http://www.w3.org/2000/svg" viewBox="-2 -2 25 25" width="200" height="200"><path fill="#fff" d="M-2-2h25v25h-25z"/><path d="${cells.join('')}"/></svg>`;

  window.setupSigiloreAPI = async (_frameElementId, { onEvent }) => {
    let current;
    const logIn = (key) => {
      current = identityOf(key);
      return good({});
    };
    return {
      listIdentities: async () => ({ data: people }),
      loadIdentity: (key, pin) => (people[key]?.pin === pin ? good(identityOf(key)) : bad()),
      createIdentity: () => good(identityOf('ann')),
      clearIdentities: () => good(),
      login: (identity, way, pin) => {
        if (way === 'sms') return pin === '1234' ? logIn(identity.key) : bad();
        if (way === 'previousaddeddevice') return logIn(identity.key);
        setTimeout(() => logIn(identity.key) && onEvent({ type: 'Authenticated', payloads: [] }), 5000);
        return good({ image: `data:image/svg+xml,${encodeURIComponent(code)}` });
      },
      identityRestoreAccess: () => good(),
      getCurrentlyAuthenticatedIdentity: () => (current ? good(current) : bad()),
      getIdentityProfile: async (key) => ({ data: people[key] }),
      passportListPassports: () => good(passports),
      getCertificateByPassport: (uuid) =>
        good({ chain: ['the authority that both trust'], x509Certificate: `certificate of ${uuid}` }),
      passportGetAvatarByPassport: () => good(),
      getOneTimeCertificateByPassport: (uuid) =>
        good({
          chain: ['the authority that both trust'],
          x509Certificate: `once for ${uuid}`,
          privateKey: 'for the core only',
        }),
      getPassports: () =>
        good(passports.map(({ uuid }) => ({ PassportUUID: uuid, AccessToken: `to ${uuid}` }))),
      logout: () => {
        current = undefined;
        onEvent({ type: 'Logout', payloads: [] });
        return good();
      },
    };
  };
})();
