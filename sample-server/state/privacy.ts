import { isText } from '../http/content-type';
import { isDirectory } from '../tree/tree';
import type { UserFiles } from '../tree/user-files';

interface Finding {
  uri: string;
  kind: string;
  count: number;
  fixed: boolean;
}

// Patterns of secrets that must not appear in shared context.
const SECRETS: Record<string, RegExp> = {
  api_key: /\b(?:sk|ak|kx)-[A-Za-z0-9]{16,}\b/g,
  private_key: /-----BEGIN [A-Z ]*PRIVATE KEY-----[\s\S]*?-----END [A-Z ]*PRIVATE KEY-----/g,
  password: /(?<=\bpassword\s*[:=]\s*)[^\s"',;]+/gi,
};

/** Scans the texts below a URI for secrets. `fix` redacts them. */
export function scanForSecrets(files: UserFiles, address: string, fix: boolean, limit: number) {
  const findings: Finding[] = [];
  let scanned = 0;
  for (const { address: uri, node } of files.readable(address)) {
    if (isDirectory(node) || !isText(node.name)) continue;
    if (scanned === limit) break;
    scanned += 1;
    const text = files.text(uri);
    for (const [kind, pattern] of Object.entries(SECRETS)) {
      const count = [...text.matchAll(pattern)].length;
      if (count > 0) findings.push({ uri, kind, count, fixed: fix });
    }
    const clean = Object.values(SECRETS).reduce((rest, pattern) => rest.replace(pattern, '[removed]'), text);
    if (fix && clean !== text) files.write(uri, clean, `remove secrets from ${uri}`);
  }
  return { scanned, findings };
}
