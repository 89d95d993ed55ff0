import type { User } from './user';

/** One kind of document, and how several people work in it without getting in each other's way. */
export interface Office {
  documentName: string;
  /** The document as they find it in the morning. */
  createFile(userCount: number): string;
  createDesk(user: User, place: number): Desk;
  /** What is at each desk, according to the file. */
  readFile(file: string, userCount: number): unknown[];
}

/** The part of the document that one user writes in, and what it must hold by now. */
export interface Desk {
  sitDown(): Promise<void>;
  /** Does one thing. */
  work(): Promise<void>;
  readonly content: unknown;
}
