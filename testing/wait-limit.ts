import { configure } from '@testing-library/react';

// A test often waits for a module that loads on demand, and compiling it on a busy machine takes longer
// than the default of one second.
configure({ asyncUtilTimeout: 15_000 });
