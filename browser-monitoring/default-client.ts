import { createBrowserClient } from './create-client';
import { installEarlyListeners } from './monitors/errors/precollect-plugin';

/** The page's client. It keeps the errors from the moment this module loads until it is started. */
const client = createBrowserClient();
installEarlyListeners(client);

export default client;
