/** With code, and without the mark that a line has in Markdown when it ends within its paragraph. */
const CODE_OR_LINE =
  /^[ \t]*(`{3,}|~{3,})[\s\S]*?^[ \t]*\1.*$|^(.+?)(?:(?<! )\\(?=\n(?![ \t]*(?:[-+*]|\d+\.) )[ \t]*\S))?$/gm;
/** A backslash before a sign that means nothing, unless the line has others of its own, as in "\d+". */
const CODE_OR_SIGN = /`[^`]+`|\\([\\`*_~[\]<&])/g;
const OWN_BACKSLASH = /(?<!\\)(?:\\\\)*\\[a-z\d]/i;

const writtenLine = (line: string) =>
  OWN_BACKSLASH.test(line.replace(/`[^`]+`/g, ""))
    ? line
    : line.replace(CODE_OR_SIGN, (found, sign?: string) => sign ?? found);

/** The text of a page as it stands there, with its Markdown but without the signs that only Markdown needs. */
export const bodyText = (body: string): string =>
  body.replace(CODE_OR_LINE, (found, _fence, line?: string) => (line ? writtenLine(line) : found));
