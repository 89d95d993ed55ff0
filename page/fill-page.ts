/** The page variables that whoever serves the page decides. Each is told at its name in `src/page-globals.d.ts`. */
export type PageVariables = Pick<typeof globalThis, (typeof variableNames)[number]>;

export interface PageSlots {
  /** Those left out keep their usual value. */
  variables?: Partial<PageVariables>;
  /** The interface runs from right to left, whatever the page's language says. */
  rightToLeft?: boolean;
  /** Addresses of the integrator's own style sheets. */
  brandingStyles?: string[];
}

const variableNames = [
  'ThisIsAMobileApp',
  'ThisIsTheAndroidApp',
  'ThisIsTheiOSApp',
  'MobileAppName',
  'HelpFile',
  'host',
  'serviceRoot',
  'hexifyUrl',
  'versionPath',
  'accessToken',
  'accessTokenTTL',
  'accessHeader',
  'mivoLogging',
  'enableWelcomeMessage',
  'autoShowWelcome',
  'autoShowFeedback',
  'outOfFocusTimeoutSecs',
  'idleTimeoutSecs',
  'protocolDebug',
  'frameAncestors',
  'postMessageOriginExt',
  'socketProxy',
  'tileSize',
  'uiDefaults',
  'useIntegrationTheme',
  'checkFileInfoOverride',
  'documentSigningURL',
  'documentSigningPin',
  'welcomeUrl',
  'feedbackUrl',
  'mivowsdVersion',
] as const;

const usualVariables: PageVariables = {
  ThisIsAMobileApp: false,
  ThisIsTheAndroidApp: false,
  ThisIsTheiOSApp: false,
  MobileAppName: undefined,
  HelpFile: undefined,
  host: '',
  serviceRoot: '',
  hexifyUrl: false,
  versionPath: undefined,
  accessToken: '',
  accessTokenTTL: '',
  accessHeader: '',
  mivoLogging: 'false',
  enableWelcomeMessage: false,
  autoShowWelcome: false,
  autoShowFeedback: true,
  outOfFocusTimeoutSecs: 120,
  idleTimeoutSecs: 900,
  protocolDebug: false,
  frameAncestors: '',
  postMessageOriginExt: '',
  socketProxy: false,
  tileSize: 256,
  uiDefaults: {},
  useIntegrationTheme: 'false',
  checkFileInfoOverride: {},
  documentSigningURL: '',
  documentSigningPin: '58316927',
  welcomeUrl: '',
  feedbackUrl: '',
  mivowsdVersion: undefined,
};

/**
 * The app page, ready to be served. Its addresses are relative: serve it beside its resources, as
 * `/browser/<versionPath>/app.html`, and never let it be cached, since it carries the user's token.
 */
export function fillPage(template: string, slots: PageSlots = {}): string {
  const { welcomeUrl, feedbackUrl, ...variables } = { ...usualVariables, ...slots.variables };
  const values: Record<string, string> = {
    UI_RTL_SETTINGS: slots.rightToLeft ? 'dir="rtl"' : '',
    BRANDING_CSS: (slots.brandingStyles ?? []).map(styleLink).join('\n    '),
    DOCUMENT_SIGNING_DIV: signingParts(variables.documentSigningURL),
    WELCOME_URL: scriptText(welcomeUrl).slice(1, -1),
    FEEDBACK_URL: scriptText(feedbackUrl).slice(1, -1),
    PAGE_VARIABLES: scriptText(variables),
  };
  // One pass with a function: a value that looks like a slot or a "$&" stays the text that it is.
  return template.replace(slotPattern, (slot, commented: string, quoted: string, plain: string) => {
    return values[commented ?? quoted ?? plain] ?? slot;
  });
}

/** A slot stands in a comment, in quotes or by itself, so that the template is a valid page as it is. */
const slotPattern = /<!--%([A-Z_]+)%-->|"%(PAGE_VARIABLES)%"|%([A-Z_]+)%/g;

/** The bar, a place for the service's frame, and its script, for which the page does not wait. */
function signingParts(address: string): string {
  if (!address) return '';
  return `<div id="document-signing-bar"></div>
    <div id="signdocument-iframe-content"></div>
    <script async id="signdocument-script" src="${escapeMarkup(address)}/duv/js/sigilore.js"></script>`;
}

/** JSON in which no text can end the script element around it or open a comment there. */
function scriptText(value: unknown): string {
  return JSON.stringify(value).replaceAll('<', String.raw`\u003c`);
}

function styleLink(address: string): string {
  return `<link rel="stylesheet" href="${escapeMarkup(address)}">`;
}

function escapeMarkup(text: string): string {
  return text.replace(/[&<>"]/g, (character) => `&#${character.charCodeAt(0)};`);
}
