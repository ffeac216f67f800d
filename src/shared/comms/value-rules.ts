import { isObject, isString } from "@shared/util/guards";

// What a field of a request to the communications host may hold.

export type Check<Value = unknown> = (value: unknown) => value is Value;
export type Fields = Record<string, Check>;

type Checked<Rule> = Rule extends Check<infer Value> ? Value : never;
type OptionalNames<Row> = {
  [Name in keyof Row]: undefined extends Checked<Row[Name]> ? Name : never;
}[keyof Row];

/** The object that a row of fields accepts; one of several rows makes one of several objects. */
export type Accepted<Row> = Row extends unknown
  ? { [Name in Exclude<keyof Row, OptionalNames<Row>>]: Checked<Row[Name]> } & {
      [Name in OptionalNames<Row>]?: Checked<Row[Name]>;
    }
  : never;

const text =
  (accepts: (value: string) => boolean): Check<string> =>
  (value): value is string =>
    isString(value) && accepts(value);

const matching = (pattern: RegExp) => text((value) => pattern.test(value));

export const anyText = text(() => true);
export const textUpTo = (length: number) => text((value) => value.length <= length);
export const filledText = (length: number) => text((value) => value.trim() !== "" && value.length <= length);

export const wholeBetween =
  (min: number, max: number): Check<number> =>
  (value): value is number =>
    Number.isInteger(value) && (value as number) >= min && (value as number) <= max;

export const oneOf =
  <const Value extends string | boolean>(...values: Value[]): Check<Value> =>
  (value): value is Value =>
    values.includes(value as Value);

export const listOf =
  <Item>(item: Check<Item>, min: number, max: number): Check<Item[]> =>
  (value): value is Item[] =>
    Array.isArray(value) && value.length >= min && value.length <= max && value.every(item);

export const optional =
  <Value>(check: Check<Value>): Check<Value | undefined> =>
  (value): value is Value | undefined =>
    value === undefined || check(value);

/** Belongs to another row of the same kind. */
export const absent: Check<undefined> = (value): value is undefined => value === undefined;

export const anyRecord: Check<Record<string, unknown>> = isObject;

/** Letters and digits of any script. */
export const commsId = matching(/^[\p{L}\p{N} ._:@/+-]{1,240}$/u);

/** An id that stands by itself on the tool's command line, where one that begins with "-" would pass for an option. */
export const argumentId = text((value) => commsId(value) && !value.startsWith("-"));

export const hostedToken = matching(/^[A-Za-z0-9_-]{1,256}$/);
export const digest = matching(/^[0-9a-f]{64}$/);
export const contactCandidateId = matching(/^contact:[0-9a-f]{24}$/);
export const localPersonId = matching(/^(?:person|local):[A-Za-z0-9_-]{1,240}$/);

/** The fields that count: one that is there without a value is as good as absent. */
export const presentKeys = (value: object) =>
  Object.entries(value).flatMap(([key, field]) => (field === undefined ? [] : [key]));

/** Every field of the row keeps its rule; others are not looked at. */
export const keepsRules = (value: Record<string, unknown>, row: Fields) =>
  Object.entries(row).every(([name, check]) => check(value[name]));

/** The same, and nothing besides the row's fields and `kind` is there. */
export const keepsRow = (value: Record<string, unknown>, row: Fields) =>
  presentKeys(value).every((key) => key === "kind" || Object.hasOwn(row, key)) && keepsRules(value, row);
