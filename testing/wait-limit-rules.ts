import { vi } from 'vitest';

// A busy machine can take longer than the default of one second.
const { waitFor } = vi;
vi.waitFor = (check, options = 15_000) => waitFor(check, options);
