export interface SampleCoreOptions {
  /** 0 picks a free one. */
  port: number;
  /** The folder whose documents are served and saved. Samples are copied into it on first use. */
  documentsFolder: string;
  /** Opens the control road for tests. */
  isControlled?: boolean;
  /** When set, pages and connections must carry it. */
  accessToken?: string;
  /** Page variables that differ from the usual ones. */
  pageVariables?: Record<string, unknown>;
}

export interface SampleCore {
  /** Of the start page, such as "http://127.0.0.1:9980/". */
  address: string;
  close(): Promise<void>;
}

export async function startSampleCore(options: SampleCoreOptions): Promise<SampleCore> {
  throw new Error(`Nothing serves ${options.documentsFolder} yet.`);
}
