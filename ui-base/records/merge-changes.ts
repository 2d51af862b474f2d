/** One record at different times. */
export interface RecordVersions<Fields> {
  /** As it was when the user began to change it. */
  loaded: Fields;
  /** Changes that the user has sent since then without learning whether they arrived. */
  sent?: readonly Fields[];
  /** As the server has it now. */
  stored: Fields;
  /** As the user wants it. */
  wanted: Fields;
}

/** Whether a field says the same in two versions of the record, however it is spelt. */
export type SameField<Fields> = (field: keyof Fields, a: Fields, b: Fields) => boolean;

export type MergedChanges<Fields> =
  | { ok: true; record: Fields }
  /** The fields that both the user and somebody else have changed. */
  | { ok: false; disputed: (keyof Fields)[] };

/** Lays the fields that the user changed over the stored record, unless somebody else has changed one of them too. */
export function mergeChanges<Fields extends object>(
  { loaded, sent = [], stored, wanted }: RecordVersions<Fields>,
  isSame: SameField<Fields> = (field, a, b) => a[field] === b[field],
): MergedChanges<Fields> {
  const own = [loaded, ...sent];
  const record = { ...stored };
  const disputed: (keyof Fields)[] = [];
  for (const field of Object.keys({ ...loaded, ...wanted }) as (keyof Fields)[]) {
    const isUnchanged = own.every((version) => isSame(field, version, wanted));
    if (isUnchanged || isSame(field, stored, wanted)) continue;
    if (!own.some((version) => isSame(field, version, stored))) disputed.push(field);
    else if (field in wanted) record[field] = wanted[field];
    else delete record[field];
  }
  return disputed.length > 0 ? { ok: false, disputed } : { ok: true, record };
}
