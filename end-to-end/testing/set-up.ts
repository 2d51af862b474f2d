import { setUp, setUpGallery } from '../../scripts/set-up.js';

/** Builds the application and the gallery from the current sources. */
export async function setup(): Promise<void> {
  await setUp();
  await setUpGallery();
}
