import type { ProductSettings } from '@shared/product-settings';
import type { SeedFile } from './tree/seed-file';

export type ServiceName =
  'api' | 'documentation' | 'documentationMirror' | 'web' | 'releases' | 'updates' | 'monitoring' | 'speech';

export interface SampleServerOptions {
  apiKey?: string;
  email?: string;
  password?: string;
  /** Names of further libraries for the e-mail account. */
  libraries?: string[];
  /** Free ones where none is given. */
  ports?: Partial<Record<ServiceName | 'control', number>>;
  /** Keeps the state of one run for the next. */
  folder?: string;
  /** Joins the sample content. */
  content?: SeedFile[];
  /** How long a task stays in each of its stages. */
  taskStageMs?: number;
  /** How long the bot takes for a word. */
  botWordMs?: number;
  /** Said to every question, four characters at a time. */
  botAnswer?: string;
}

/** All that a client or a test needs to know. */
export interface SampleServerRecord {
  /** The hosted service is `api` too: its paths begin with `/quorindale`. */
  services: Record<ServiceName, string>;
  control: string;
  apiKey: string;
  email: string;
  password: string;
  /** Point the client at these services. */
  productSettings: Partial<ProductSettings>;
}
