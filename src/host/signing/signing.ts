/*
 * Holds the state of signing on one map and leads from the service's login to a signed upload.
 * Showing the bar opens the service; an identity then comes from the user's choice or from the
 * service's events, and its badge and passports are read next. With a passport chosen, signing
 * gets a one-time certificate and upload rights and sends them to the core. Almost every step
 * waits for the service or the user, so methods keep the service or identity they began with and
 * compare it afterwards. Whatever changes the state calls update, which redraws the bar from it.
 */
import { remindOfOutage } from '../../channel/notices';
import { showAlert } from '../../kit/alert';
import { closeAllDialogs } from '../../kit/dialog';
import type { BarEntry, BarMenuEntry } from '../../kit/toolbar';
import type { DocumentMap } from '../../map/map';
import { askForText, chooseFormat, chooseIdentity, createBadge, showCode } from './questions';
import { type Identity, type Passport, type ServiceEvent, SigningService } from './service';
import { showSignature } from './signature-status';
import { barName, createText, signingBar } from './signing-bar';

/** Leads through signing: the user logs in with an identity, chooses a passport, and signs what is open. */
export class Signing {
  /**
   * Set while it is still opening, so that it is there doesn't mean that it can be asked; isReady
   * tells that.
   */
  private service: SigningService | undefined;
  /**
   * Compared as an object, not by its key: an answer that was asked for another one is dropped.
   */
  private identity: Identity | undefined;
  private passport: { uuid: string; text: string } | undefined;
  /** Of all passports; the core checks the document's signatures against them. */
  private certificates: string[] = [];
  private status = _('N/A');
  /** Of the latest reading of the passports. What an earlier one finds is out of date. */
  private reading = 0;
  /**
   * Keeps a second click on login from opening a second identity dialog.
   */
  private isChoosing = false;
  /** While it is asked to open an identity, and the user for the PIN. */
  private openingAt: SigningService | undefined;

  constructor(readonly map: DocumentMap) {}

  // ---- The bar ----------------------------------------------------------------------------------------------

  show(): void {
    // The bar appears at once, without the login item, which follows when the service is ready.
    this.showBar(true);
    void this.setUpService();
  }

  hide(): void {
    this.showBar(false);
    // Closing leaves whatever waits for this service waiting for good, so no old step can change
    // the state later. The next show opens a new one.
    this.service?.close();
    this.service = undefined;
    this.forgetIdentity();
  }

  /** The bar stands in the page's flow, and the document makes room for it. */
  showBar(isShown: boolean): void {
    const place = document.getElementById(barName);
    if (!place) return;
    // Must come before the two calls below, so that the bar and the map are sized for the new
    // layout.
    place.hidden = !isShown;
    signingBar()?.resize();
    this.map.invalidateSize();
    this.update();
  }

  click(id: string, entry?: BarEntry): void {
    if (id === 'close-document-signing-bar') {
      // Before hide, which drops the service: logOut sends its request before it first waits, so
      // it still finds the service here. The other way round, nobody would be asked to log out.
      void this.logOut();
      this.hide();
    } else if (id === 'login' || id === 'identity') void this.logIn();
    else if (id === 'sign-upload') void this.sign();
    else if (id.startsWith('passport:') && entry && 'value' in entry)
      this.choosePassport(String(entry.value), entry.text ?? '');
  }

  /**
   * Ready without an identity shows the login item; an identity brings the passport menu and the
   * badge instead; a chosen passport adds its name and the item for signing.
   */
  private update(): void {
    const bar = signingBar();
    if (!bar) return;
    const { service, identity, passport, status } = this;
    const isReady = service?.isReady ?? false;
    const isLoggedIn = isReady && identity !== undefined;
    const show = (isShown: boolean, ...ids: string[]): void => bar[isShown ? 'show' : 'hide'](...ids);
    show(isLoggedIn, 'passport', 'passport-break', 'identity');
    show(isLoggedIn && passport !== undefined, 'current-passport', 'sign-upload', 'sign-upload-break');
    show(isReady && !isLoggedIn, 'login');
    bar.set('current-document-status', { html: createText(status) });
    bar.set('current-passport', { html: createText(passport?.text ?? _('Passport: N/A')) });
  }

  // ---- The service ------------------------------------------------------------------------------------------

  async setUpService(): Promise<void> {
    const address = globalThis.documentSigningURL;
    // Also stops a second show while the first one's service is still opening.
    if (!address || this.service) return;
    const service = new SigningService(address, (event) => this.onEvent(event));
    // Before the wait, so that hide can close a service that is still on its way.
    this.service = service;
    try {
      await service.open();
    } catch (error) {
      app.console.error('The signing service can not be used:', error);
      // The bar may have been closed and shown again meanwhile, and the newer service must stay.
      if (service === this.service) this.service = undefined;
    }
    this.update();
  }

  private onEvent({ type, payloads }: ServiceEvent): void {
    switch (type) {
      case 'IdentityNotLoaded':
        // The service may say so of the identity that we are opening, too. Trying again then would go on without end.
        if (this.openingAt !== this.service)
          void this.openIdentity(String(payloads?.[0]), globalThis.documentSigningPin);
        break;
      case 'Authenticated':
        void this.restoreIdentity();
        break;
      case 'Logout':
        // The service has done it. Asking it to would have it tell us again.
        this.forgetIdentity();
        break;
      case 'ActionConfirmedAndExecuted':
      case 'QRCodeUpdated':
        app.console.log(type);
        break;
      default:
        app.console.log(`UNKNOWN EVENT: ${type}`);
    }
  }

  // ---- Logging in and out -----------------------------------------------------------------------------------

  async logIn(): Promise<void> {
    // Kept for the whole login, so that later steps ask the service that the user began with, even
    // if the bar has got another.
    const { service } = this;
    if (!service?.isReady || this.isChoosing) return;
    this.isChoosing = true;
    try {
      // The profiles are passed as a promise, so the dialog need not wait for them.
      const way = await chooseIdentity(service.ask('listIdentities').then((answer) => answer?.data));
      // Not awaited, here and below: isChoosing ends with the dialog, not with the login that
      // follows.
      if (way === 'phone') void this.logInByPhone(service);
      else if (way === 'recovery') void this.recoverIdentity(service);
      else if (way) void this.openIdentity(way.identity, globalThis.documentSigningPin);
    } catch (error) {
      app.console.error(error);
    } finally {
      this.isChoosing = false;
    }
  }

  /**
   * Tries the PIN it is given, and after a refusal asks the user and calls itself with what was
   * typed. With a refused default, then 1111, then 1234, that makes three tries. It ends when the
   * identity opens or the user gives up.
   */
  private async openIdentity(key: string, pin: string): Promise<void> {
    const { service } = this;
    // Stays set through the refusal and the question, so that the service's event about the same
    // failure starts no second attempt.
    this.openingAt = service;
    const answer = await service?.ask('loadIdentity', key, pin);
    if (answer?.data) {
      this.openingAt = undefined;
      this.identity = answer.data;
      await this.logInHere();
      return;
    }
    this.forgetIdentity();
    const typed = await askForText({
      message: _('Please enter the PIN Code'),
      name: 'pincode',
      type: 'password',
    });
    // The bar was closed while the question was open, so the typed PIN belongs to a service no
    // longer in use.
    if (service !== this.service) return;
    this.openingAt = undefined;
    if (typed) await this.openIdentity(key, typed);
  }

  /** On a device that the service knows. */
  private async logInHere(): Promise<void> {
    const { service, identity } = this;
    if (!service || !identity) return;
    // A successful answer is an object even when it has no data, so it is the answer that counts
    // here.
    if (await service.ask('login', identity, 'previousaddeddevice')) {
      this.followIdentity();
      return;
    }
    showAlert(_('Error at login.'));
    this.forgetIdentity();
  }

  /** The service tells once the phone has scanned the picture. */
  private async logInByPhone(service: SigningService): Promise<void> {
    // The new identity is not kept as the current one. That happens when the service reports the
    // login and restoreIdentity asks who it is.
    const created = await service.ask('createIdentity', globalThis.documentSigningPin);
    if (!created?.data) return;
    const answer = await service.ask('login', created.data, 'newdevice', '', '');
    if (answer) {
      showCode(String(answer.data?.image));
      return;
    }
    showAlert(_("Couldn't get the QR code image."));
    await service.ask('clearIdentities');
  }

  private async recoverIdentity(service: SigningService): Promise<void> {
    const address = await askForText({
      message: _('Login from email or mobile number'),
      name: 'emailOrMobileNumber',
      type: 'text',
    });
    if (!address) return;
    const created = await service.ask('createIdentity', globalThis.documentSigningPin);
    if (!created?.data) return;
    if (!(await service.ask('identityRestoreAccess', created.data, address))) {
      showAlert(_('Error when trying to restore access to identity.'));
      return;
    }
    const pin = await askForText({
      title: _('PIN Code'),
      message: _('Please enter the PIN code from the EMail or SMS'),
      name: 'pincode',
      type: 'password',
    });
    // Who is logged in now is asked of the service, not taken from the identity created above.
    if (pin && (await service.ask('login', created.data, 'sms', pin, ''))) await this.restoreIdentity();
  }

  private async restoreIdentity(): Promise<void> {
    const answer = await this.service?.ask('getCurrentlyAuthenticatedIdentity');
    if (answer?.data) {
      this.identity = answer.data;
      // The picture for the phone may still be open, and has done its work.
      closeAllDialogs();
    }
    this.followIdentity();
  }

  async logOut(): Promise<void> {
    // Remembered before the wait, to be compared with whoever is logged in after it.
    const { service, identity } = this;
    await service?.ask('logout');
    // Somebody may have logged in meanwhile.
    if (identity === this.identity) this.forgetIdentity();
  }

  private forgetIdentity(): void {
    this.identity = undefined;
    this.passport = undefined;
    // Makes a reading under way out of date; otherwise the passports of who has left would still
    // come into the menu.
    this.reading += 1;
    signingBar()?.set('identity', { html: createText('') });
    this.update();
  }

  /**
   * The badge and the passports load side by side, and each checks for itself whether its answer
   * still counts.
   */
  private followIdentity(): void {
    this.update();
    void this.showIdentity();
    void this.readPassports();
  }

  private async showIdentity(): Promise<void> {
    const { service, identity } = this;
    if (!identity) return;
    const answer = await service?.ask('getIdentityProfile', identity.authentication.publicKey);
    // Without this, a slow answer could put the badge of an earlier identity on the bar.
    if (!answer?.data || identity !== this.identity) return;
    const badge = createBadge(answer.data, () => this.click('identity'));
    badge.title = _('Login');
    signingBar()?.set('identity', { html: badge });
  }

  // ---- Passports --------------------------------------------------------------------------------------------

  private async readPassports(): Promise<void> {
    const { service } = this;
    // If this is reading 5 and another begins, the field becomes 6, and this one stops at the
    // check below.
    const reading = (this.reading += 1);
    const passports = (await service?.ask('passportListPassports'))?.data;
    if (!service || !passports) return;
    const answers = await Promise.all(
      passports.map(({ uuid }) => service.ask('getCertificateByPassport', uuid)),
    );
    // One check after the last wait covers both waits, and nothing has been changed before it.
    if (reading !== this.reading) return;
    // A passport whose certificate is refused adds nothing, and the others still count.
    const certificates = answers.flatMap((answer) =>
      answer?.data ? [...answer.data.chain, answer.data.x509Certificate] : [],
    );
    this.certificates = [...new Set(certificates)];
    // Somebody else may have logged in, who has others.
    if (!passports.some(({ uuid }) => uuid === this.passport?.uuid)) this.passport = undefined;
    signingBar()?.set('passport', { items: passports.map(toEntry) });
    // With new certificates, the core's earlier verdict may no longer hold.
    send('asksignaturestatus', { certificates: this.certificates });
    this.update();
  }

  choosePassport(uuid: string, text: string): void {
    const { service, identity } = this;
    if (!service || !identity || !uuid) return;
    this.passport = { uuid, text };
    void service.ask('passportGetAvatarByPassport', uuid);
    this.update();
  }

  // ---- Signing ----------------------------------------------------------------------------------------------

  private async sign(): Promise<void> {
    // Taken at the click, so another choice made during the waits doesn't change what this signing
    // uses.
    const { service, passport } = this;
    if (!service || !passport) return;
    const type = await chooseFormat();
    if (!type) return;
    const certificate = (await service.ask('getOneTimeCertificateByPassport', passport.uuid))?.data;
    if (!certificate) return;
    const filename = this.map.wopi.BaseFileName || `${randomName()}.${type}`;
    // When the rights are refused, the list is empty and nothing is sent.
    const rights = (await service.ask('getPassports', filename))?.data ?? [];
    // Asked after the waits, since the connection may have been lost during them, and just before
    // the key would be sent.
    if (this.map.isAway) {
      remindOfOutage(this.map, { isAside: true });
      return;
    }
    const { x509Certificate, privateKey, chain } = certificate;
    const wopiUrl = `${service.address}/wopi/files`;
    for (const { PassportUUID, AccessToken: token } of rights) {
      // The service may list rights for other passports, whose tokens don't belong to this
      // certificate.
      if (PassportUUID !== passport.uuid) continue;
      send('exportsignanduploaddocument', {
        x509Certificate,
        privateKey,
        chain,
        filename,
        wopiUrl,
        token,
        type,
      });
    }
  }

  onStatus(status: string): void {
    // For a status that showSignature doesn't know, the last text stays.
    this.status = showSignature(status) ?? this.status;
    this.update();
  }

  onUploaded(result: string): void {
    if (result === 'OK') this.map.fire('infobar', { msg: _('Document uploaded.') });
  }
}

/** In bytes, which no log of messages shows. */
function send(command: string, content: object): void {
  // The first line is the command and the second the JSON, which has no line breaks of its own.
  // Without a socket, nothing is sent.
  app.socket?.sendMessage(new TextEncoder().encode(`${command}\n${JSON.stringify(content)}`).buffer);
}

/**
 * The value carries the uuid to click, which ignores entries without one. The second passport gets
 * the id "item 2" and, if its name is missing or empty, the text "Unknown 2".
 */
function toEntry({ uuid, claims }: Passport, index: number): BarMenuEntry & { value: string } {
  const name = claims?.passportName?.tags?.notag?.value?.value;
  return { id: `item ${index + 1}`, text: name || `${_('Unknown ')}${index + 1}`, value: uuid };
}

function randomName(): string {
  // In base 36, 0.5 is "0.i"; slice drops the "0." and leaves "i", and the time in milliseconds
  // follows.
  return Math.random().toString(36).slice(2) + Date.now().toString(36);
}
