// Lets a script go on with what a tool really answered, as a model would.

const PLACEHOLDER = /\{\{result((?:\.\w+)*)\}\}/g;

/** Empty where the answer has no such part, such as a failure's. */
function partOf(answer, path) {
  if (!path) return answer;
  try {
    const keys = path.slice(1).split(".");
    return keys.reduce((value, key) => value[key], JSON.parse(answer)) ?? "";
  } catch {
    return "";
  }
}

export function fillIn(text, answer) {
  return text.replace(PLACEHOLDER, (_, path) => {
    const part = partOf(answer, path);
    return typeof part === "string" ? part : JSON.stringify(part);
  });
}

/** A text that is nothing but a placeholder becomes the part itself, such as a whole reference. */
export function fillInArgs(args, answer) {
  return JSON.parse(JSON.stringify(args ?? {}), (_, value) => {
    if (typeof value !== "string") return value;
    const [only] = value.matchAll(PLACEHOLDER);
    return only?.[0] === value ? partOf(answer, only[1]) : fillIn(value, answer);
  });
}
