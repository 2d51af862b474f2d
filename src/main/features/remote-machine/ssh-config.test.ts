import { expect, test } from 'vitest';
import { parseSshConfigText } from './ssh-config';

const aliases = (text: string) => parseSshConfigText(text, ['github.com', '']);

test('settings belong to every machine of their block, which ends at the next Host or Match', () => {
  const text = `
User nobody
Host build1 build2 *.lan !old localhost
  HostName=10.0.0.7   # the new one
  Port 2222.9
  IdentityFile "~/keys/build"
Match all
  User dev
Host build1
  HostName 10.9.9.9
  Port many`;
  const settings = { hostName: '10.0.0.7', port: 2222, identityFile: '~/keys/build' };
  expect(aliases(text)).toEqual([
    { alias: 'build1', ...settings },
    { alias: 'build2', ...settings },
  ]);
});

test.each([
  ['a pattern', 'Host web-? *'],
  ['a git host behind an alias', 'Host work\nHostName ssh.GitHub.com'],
  ['a git account', 'Host code\nUser GIT'],
])('%s is no machine to work on', (_, text) => expect(aliases(text)).toEqual([]));
