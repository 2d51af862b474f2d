import { findFrontMatter, readFrontMatter } from '@ui-base/markdown/front-matter';
import { textOrNothing } from '@ui-base/records/plain-object';
import type { KxClient, RequestOptions } from '@workspace-ui/client/kx-client';
import { isUnconfirmed } from '@workspace-ui/client/kx-client-error';
import { readText } from '@workspace-ui/server/content';
import { addSkill } from '@workspace-ui/server/imports';
import { parse } from 'yaml';
import { normalizeHalvetUri, skillFileUri } from './uri-rules';

export const AGENT_SKILLS_URI = 'halvet://agent/skills';

/** The server's default destination. */
const HOME_SKILLS_URI = 'halvet://~/skills';

const KIB = 1024;

export const personalSkillsUri = (userId: string | undefined): string =>
  userId ? `halvet://user/${encodeURIComponent(userId)}/skills` : HOME_SKILLS_URI;

/** Returns nothing for a file that can't be read or isn't UTF-8: a lenient decoding would upload damaged text. */
export async function readSkillFile(file: Blob): Promise<string | undefined> {
  try {
    return new TextDecoder('utf-8', { fatal: true }).decode(await file.arrayBuffer());
  } catch {
    return undefined;
  }
}

/**
 * Returns the name under which the server stores a skill, if its text gives one. Agents and servers also accept front
 * matter that isn't valid YAML, such as a description with a colon.
 */
export function skillNameIn(text: string): string | undefined {
  const valid = readFrontMatter(text);
  // The failsafe schema reads numbers and dates as text.
  if (valid) return textOrNothing(parse(valid.yaml, { schema: 'failsafe' })?.name)?.trim();
  const [, line = ''] = /^name:(.*)$/m.exec(findFrontMatter(text)?.yaml ?? '') ?? [];
  return line.trim().replace(/^(["'])(.*)\1$/, '$2') || undefined;
}

/**
 * Stores a skill, and returns the URI of its `SKILL.md`, or nothing when the response doesn't name it. Looks for the
 * text at the server when the response doesn't confirm it.
 */
export async function uploadSkill(
  client: KxClient,
  text: string,
  destination: string,
  options: RequestOptions,
): Promise<string | undefined> {
  const target_uri = destination === HOME_SKILLS_URI ? undefined : destination;
  try {
    const [skill] = await addSkill(client, { data: text, wait: true, target_uri }, options);
    const uri = normalizeHalvetUri(skill?.rootUri ?? '');
    return uri && skillFileUri(uri);
  } catch (error) {
    const name = isUnconfirmed(error) && skillNameIn(text);
    const uri = skillFileUri(`${destination}/${name}`);
    const stored = name
      ? await readText(client, uri, { raw: true }, options).catch(() => undefined)
      : undefined;
    if (stored === text) return uri;
    throw error;
  }
}

export function formatByteSize(bytes: number): string {
  if (bytes < KIB) return `${bytes} B`;
  return bytes < KIB * KIB ? `${(bytes / KIB).toFixed(2)} KB` : `${(bytes / KIB / KIB).toFixed(2)} MB`;
}
