import { createContext } from 'react';

/** A host that shows the task notices itself provides `true` to switch off the console's. */
export const TaskNoticesHostedContext = createContext(false);
