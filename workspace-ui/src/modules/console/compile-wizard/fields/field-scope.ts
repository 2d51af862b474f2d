import type { KxClient, RequestOptions } from '@workspace-ui/client/kx-client';
import type { HitlOptions } from '../compile-card';

/** The console's services for the fields. */
export interface FieldScope {
  /** Without it, URIs are typed and nothing is checked at the server. */
  client?: KxClient;
  requestOptions?: RequestOptions;
  scopeKey?: string;
  renderSourceTag?: HitlOptions['renderSourceTag'];
  onOpenUri?(uri: string): void;
}
