export interface ParsedSemver {
  major: number;
  minor: number;
  patch: number;
  prerelease: (number | string)[];
  /** Without a leading "v" and without the build part. */
  normalized: string;
}

const SEMVER_RE = /^v?(\d+)\.(\d+)\.(\d+)(?:-([0-9a-z.-]+))?(?:\+[0-9a-z.-]+)?$/i;

export function parseSemver(text: string | null | undefined): ParsedSemver | null {
  const match = text ? SEMVER_RE.exec(text.trim()) : null;
  if (!match) return null;
  const [major, minor, patch] = [Number(match[1]), Number(match[2]), Number(match[3])];
  if (![major, minor, patch].every(Number.isSafeInteger)) return null;

  const identifiers = match[4]?.split('.') ?? [];
  if (identifiers.includes('')) return null;
  const release = `${major}.${minor}.${patch}`;
  return {
    major,
    minor,
    patch,
    prerelease: identifiers.map((part) => (/^\d+$/.test(part) ? Number(part) : part)),
    normalized: match[4] ? `${release}-${match[4]}` : release,
  };
}

/** Returns -1, 0 or 1 by Semantic Versioning precedence, or null if either version is invalid. */
export function compareSemver(a: string | null | undefined, b: string | null | undefined): -1 | 0 | 1 | null {
  const left = parseSemver(a);
  const right = parseSemver(b);
  if (!left || !right) return null;
  return (
    order(left.major, right.major) ||
    order(left.minor, right.minor) ||
    order(left.patch, right.patch) ||
    comparePrerelease(left.prerelease, right.prerelease)
  );
}

function comparePrerelease(a: (number | string)[], b: (number | string)[]): -1 | 0 | 1 {
  // A release ranks above its own pre-releases.
  if (!a.length || !b.length) return order(a.length ? 0 : 1, b.length ? 0 : 1);
  for (const [index, left] of a.entries()) {
    const right = b[index];
    if (right === undefined) return 1;
    if (left === right) continue;
    if (typeof left === typeof right) return order(left, right);
    return typeof left === 'number' ? -1 : 1;
  }
  return a.length < b.length ? -1 : 0;
}

function order<T extends number | string>(a: T, b: T): -1 | 0 | 1 {
  if (a === b) return 0;
  return a < b ? -1 : 1;
}
