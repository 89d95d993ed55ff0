/** Who signs: the service keeps people's identities, and each identity's passports. */
export interface Identity {
  authentication: { publicKey: string };
}

export interface Profile {
  initials: string;
  identityColor: string;
}

/** A set of certificates. */
export interface Passport {
  uuid: string;
  claims?: { passportName?: { tags?: { notag?: { value?: { value?: string } } } } };
}

interface Certificate {
  x509Certificate: string;
  chain: string[];
}

export interface OneTimeCertificate extends Certificate {
  privateKey: string;
}

interface UploadRight {
  PassportUUID: string;
  AccessToken: string;
}

/** What the service can be asked, with the data of a successful answer. */
interface Operations {
  listIdentities(): Record<string, Profile>;
  loadIdentity(key: string, pin: string): Identity;
  login(identity: Identity, ...how: WayToLogIn): { image?: string };
  createIdentity(pin: string): Identity;
  clearIdentities(): void;
  /** Has a PIN sent to a mail address or phone number. */
  identityRestoreAccess(identity: Identity, address: string): void;
  getCurrentlyAuthenticatedIdentity(): Identity;
  getIdentityProfile(publicKey: string): Profile;
  passportListPassports(): Passport[];
  getCertificateByPassport(uuid: string): Certificate;
  passportGetAvatarByPassport(uuid: string): void;
  getOneTimeCertificateByPassport(uuid: string): OneTimeCertificate;
  /** The rights to upload a file of this name. */
  getPassports(fileName: string): UploadRight[];
  logout(): void;
}

type WayToLogIn =
  | ['previousaddeddevice']
  /** The answer has a picture for the user's phone to scan. */
  | ['newdevice', '', '']
  | ['sms', pin: string, ''];

interface Result<Data> {
  code?: number | string;
  data?: Data;
}

type Library = {
  [Name in keyof Operations]: (
    ...parameters: Parameters<Operations[Name]>
  ) => Promise<Result<ReturnType<Operations[Name]>>>;
};

export interface ServiceEvent {
  type: string;
  payloads?: unknown[];
}

/** What the service's script puts on the page. */
export type SetUpLibrary = (
  frameElementId: string,
  hooks: { onEvent(event: ServiceEvent): void },
  frameAddress: string,
  apiAddress: string,
  storageAddress: string,
) => Promise<Library>;

/** Their answers come without a code. */
const withoutCode = new Set<keyof Operations>(['listIdentities', 'getIdentityProfile']);

/** The outside service that documents are signed with. Only this file knows its script. */
export class SigningService {
  private library: Library | undefined;
  private isClosed = false;

  constructor(
    readonly address: string,
    private readonly onEvent: (event: ServiceEvent) => void,
  ) {}

  get isReady(): boolean {
    return this.library !== undefined;
  }

  /** Fails when the service's script is not there. */
  async open(): Promise<void> {
    const { address } = this;
    await scriptOfService();
    if (!globalThis.setupSigiloreAPI) throw new Error('The script of the signing service is missing.');
    this.library = await globalThis.setupSigiloreAPI(
      'signdocument-iframe-content',
      { onEvent: (event) => this.isClosed || this.onEvent(event) },
      `${address}/duv/js/iframe`,
      `${address}/api/`,
      `${address}/wopi/`,
    );
    if (this.isClosed) await endless;
  }

  /**
   * The answer, or nothing when the service refuses. Once the service is closed, no answer comes any more: whatever waits for
   * one ends there.
   */
  async ask<Name extends keyof Operations>(
    name: Name,
    ...parameters: Parameters<Operations[Name]>
  ): Promise<{ data: ReturnType<Operations[Name]> | undefined } | undefined> {
    let result: Result<ReturnType<Operations[Name]>> | undefined;
    try {
      result = await this.library?.[name](...parameters);
    } catch {
      // What it says may hold what was sent, such as a PIN.
      app.console.error(`The signing service has failed at "${name}".`);
    }
    if (this.isClosed) await endless;
    return result && (withoutCode.has(name) || Number(result.code) === 200)
      ? { data: result.data }
      : undefined;
  }

  close(): void {
    this.isClosed = true;
  }
}

const endless = new Promise<never>(() => {});

/** The page doesn't wait for it, so it may still be on its way. */
async function scriptOfService(): Promise<void> {
  const script = document.getElementById('signdocument-script');
  if (globalThis.setupSigiloreAPI || !script) return;
  await new Promise((resolve) => {
    for (const type of ['load', 'error']) script.addEventListener(type, resolve, { once: true });
  });
}
