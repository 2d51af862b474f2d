/*
 * Checks the answers of the compile cards, one at a time or as a whole set, and reports the first
 * problem as a code. `checkCardAnswer` picks a check by card type; `verifyCompileAnswers` takes
 * URIs that are already normalised and asks the server about them together. Both paths end in
 * `targetProblem` for the rules on a target and its sources. `undefined` means that no problem was
 * found.
 */
import { isHomeAliasUri } from '@ui-base/resource-uri/halvet-uri';
import { isValidName } from '@workspace-ui/compile/compile-name';
import {
  type CheckServer,
  checkCompileTarget,
  resolveSkill,
  resolveSource,
  type TargetCheckCode,
} from '@workspace-ui/compile/directory-checks';
import { parseSourceUris, sourceTargetRelation } from '@workspace-ui/compile/source-uris';
import { normalizeHalvetUri, targetUriProblem } from '@workspace-ui/compile/uri-rules';

/** Each code is also the key of its text in `compileCardLabels`. */
type CheckCode =
  | TargetCheckCode
  | 'required'
  | 'nameInvalid'
  | 'uriInvalid'
  | 'sourceCheckFailed'
  | 'skillCheckFailed'
  | 'targetOverlap';

export interface AnswerCheckContext {
  /** Without it, only the rules that need no server apply. */
  server?: CheckServer;
  /** The sources that a target must not overlap. */
  sources: readonly string[];
  /**
   * Lets a URI below `~` be compared with a spelled-out one without asking the server.
   */
  userId?: string;
}

/** The normalised URIs among the answers of a confirmation. */
export interface ConfirmedUris {
  sources: readonly string[];
  target?: string;
  skill?: string;
}

type CheckResult = CheckCode | undefined;
type AnswerCheck = (text: string, context: AnswerCheckContext) => CheckResult | Promise<CheckResult>;

/**
 * Card types without an entry, such as `compile_instruction`, have no check and accept whatever
 * text they get.
 */
const CHECKS = new Map<string, AnswerCheck>([
  ['compile_name', (text) => (isValidName(text) ? undefined : 'nameInvalid')],
  ['compile_source', checkSources],
  ['compile_skill', checkSkill],
  ['compile_target', checkTarget],
]);

/** Returns the first problem with the answer of one card. */
export async function checkCardAnswer(
  cardType: string,
  text: string,
  context: AnswerCheckContext,
): Promise<CheckResult> {
  const check = CHECKS.get(cardType);
  // This comes before the test for blank text, so an optional card may be left empty.
  if (!check) return undefined;
  return text.trim() === '' ? 'required' : check(text, context);
}

/** Returns the first problem with a whole set of suggested answers. */
export async function verifyCompileAnswers(
  { sources, target, skill }: ConfirmedUris,
  server: CheckServer,
  userId?: string,
): Promise<CheckResult> {
  // The lookups run side by side, but the order of the returns below decides which problem is
  // reported: sources, then skill, then target.
  const [resolvedSources, resolvedSkill, targetCheck] = await Promise.all([
    Promise.all(sources.map((uri) => resolveSource(server, uri))),
    skill && resolveSkill(server, skill),
    target ? checkCompileTarget(server, target) : undefined,
  ]);
  if (!resolvedSources.every((uri) => uri !== undefined)) return 'sourceCheckFailed';
  if (skill && !resolvedSkill) return 'skillCheckFailed';
  if (!targetCheck) return undefined;
  // Compares the spellings that the server returned, since two spellings of one directory could
  // hide an overlap.
  return targetCheck.error ?? targetProblem(targetCheck.uri, resolvedSources, userId);
}

async function checkSources(text: string, { server }: AnswerCheckContext): Promise<CheckResult> {
  const uris = parseSourceUris(text);
  // Text that does not parse and text that yields no URI are reported alike.
  if (!uris?.length) return 'uriInvalid';
  if (!server) return undefined;
  const resolved = await Promise.all(uris.map((uri) => resolveSource(server, uri)));
  // A single source that cannot be resolved fails the whole answer.
  return resolved.includes(undefined) ? 'sourceCheckFailed' : undefined;
}

async function checkSkill(text: string, { server }: AnswerCheckContext): Promise<CheckResult> {
  const uri = normalizeHalvetUri(text);
  if (!uri) return 'uriInvalid';
  return !server || (await resolveSkill(server, uri)) ? undefined : 'skillCheckFailed';
}

async function checkTarget(
  text: string,
  { server, sources, userId }: AnswerCheckContext,
): Promise<CheckResult> {
  const uri = normalizeHalvetUri(text);
  if (!uri) return 'uriInvalid';
  // The local rules run first, so a target that already breaks one costs no request.
  const problem = targetProblem(uri, sources, userId);
  if (problem || !server) return problem;

  // Without the user's id, only the server can tell which directory a source below `~` is.
  const spellOut = async (source: string) =>
    !userId && isHomeAliasUri(source) ? ((await resolveSource(server, source)) ?? source) : source;
  // A source that cannot be resolved keeps its typed spelling, so it does not stop the check of
  // the target.
  const [check, spelledOut] = await Promise.all([
    checkCompileTarget(server, uri),
    Promise.all(sources.map(spellOut)),
  ]);
  return check.error ?? targetProblem(check.uri, spelledOut, userId);
}

/**
 * The rules for the target alone come first. After that, whatever relation is found counts as an
 * overlap, whichever of the two contains the other.
 */
const targetProblem = (target: string, sources: readonly string[], userId?: string): CheckResult =>
  targetUriProblem(target) ?? (sourceTargetRelation(target, sources, userId) && 'targetOverlap');
