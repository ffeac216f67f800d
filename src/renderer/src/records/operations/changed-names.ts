import { t } from "@shared/i18n/translate";
import { canonicalChange } from "@shared/util/canonical";
import { isObject } from "@shared/util/guards";

const NAME_KEYS = ["title", "name", "label", "question", "description"];
const ID_KEYS = ["id", "key"];

const textAt = (value: unknown, keys: string[]): string | undefined => {
  if (!isObject(value)) return undefined;
  return keys
    .map((key) => value[key])
    .find((text): text is string => typeof text === "string" && text !== "");
};

/** The members of both by their keys, or by their ids where they are lists of records. */
function membersOf(value: unknown): Record<string, unknown> {
  if (!Array.isArray(value)) return isObject(value) ? value : {};
  return Object.fromEntries(value.map((member, index) => [textAt(member, ID_KEYS) ?? index, member]));
}

/** The names of all that stands there, however deep. */
function namesIn(value: unknown): string[] {
  const name = textAt(value, NAME_KEYS);
  return [...(name ? [name] : []), ...Object.values(membersOf(value)).flatMap(namesIn)];
}

/** What differs between two versions of the same data, by the names that people know the nearest records by. */
export function changedNames(before: unknown, after: unknown): string[] {
  const names = new Set<string>();

  function compare(old: unknown, now: unknown, owner?: string): void {
    if (canonicalChange([old]) === canonicalChange([now])) return;
    const name = textAt(now, NAME_KEYS) ?? textAt(old, NAME_KEYS) ?? owner;
    const [oldMembers, nowMembers] = [membersOf(old), membersOf(now)];
    const keys = Object.keys({ ...oldMembers, ...nowMembers });
    const isWhole = keys.length === 0 || old === undefined || now === undefined;
    if (isWhole && name) {
      names.add(name);
      return;
    }
    // Each version of a plan repeats what has stayed; the order that led to it tells what hasn't.
    for (const key of keys) if (key !== "versions") compare(oldMembers[key], nowMembers[key], name);
  }

  compare(before, after);
  const left = new Set(namesIn(after));
  return [...names].map((name) => (left.has(name) ? name : `${name} (${t("workspaceOps.removed")})`));
}
