/** Some input methods report only this code for the key that ends a composition. */
const INPUT_METHOD_KEY_CODE = 229;

/** Whether a key belongs to an input method, like the Enter that confirms Chinese text. */
export const isComposing = (event: Pick<KeyboardEvent, 'isComposing' | 'keyCode'>): boolean =>
  event.isComposing || event.keyCode === INPUT_METHOD_KEY_CODE;
