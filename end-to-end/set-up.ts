import { setUp } from '../scripts/set-up.js';

/** The tests' application has the changes of this moment. */
export const setup = () => setUp();
