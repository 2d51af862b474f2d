import { expect, test } from 'vitest';
import { withWholeKey } from './install-command-key';

const KEY = "abcd-it's-$&-long-wxyz";
const BASH = "curl x | bash -s -- --api-key 'abcd****wxyz'";
const POWERSHELL = "& ([scriptblock]::Create(x)) --api-key 'abcd****wxyz'";

test.each([
  ['bash', BASH, KEY, "--api-key 'abcd-it'\\''s-$&-long-wxyz'"],
  ['PowerShell', POWERSHELL, KEY, "--api-key 'abcd-it''s-$&-long-wxyz'"],
  ['a short key', "sh --api-key '****'", 'short', "--api-key 'short'"],
  ['no key', BASH, undefined, "--api-key '<YOUR_API_KEY>'"],
  ["another key's mask", BASH, `${KEY}-other`, "--api-key '<YOUR_API_KEY>'"],
  ['a command without the option', 'hermes memory setup', KEY, 'hermes memory setup'],
])('completes the command for %s', (_, command, key, ending) => {
  expect(withWholeKey(command, key).slice(-ending.length)).toBe(ending);
});
