export interface SignInErrors {
  email?: 'invalidEmail';
  password?: 'required';
}

/** Returns the form's validation errors, if any. */
export function validateSignIn(email: string, password: string): SignInErrors {
  return {
    ...(!isValidEmail(email) && { email: 'invalidEmail' }),
    ...(!password && { password: 'required' }),
  };
}

const isValidEmail = (text: string): boolean => /^[^\s@]+@[^\s@]+\.[^\s@]+$/.test(text.trim());

export const validateResetEmail = (email: string): SignInErrors['email'] =>
  isValidEmail(email) ? undefined : 'invalidEmail';
