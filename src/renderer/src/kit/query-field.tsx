import { Search } from "lucide-react";
import type { ComponentProps } from "react";

/** The field at the head of a search or picker dialog. It has the first focus; its placeholder is its name. */
export function QueryField({ placeholder, ...input }: ComponentProps<"input">) {
  return (
    <label className="query">
      <Search className="icon large" />
      <input
        data-autofocus
        className="read"
        autoComplete="off"
        spellCheck={false}
        placeholder={placeholder}
        aria-label={placeholder}
        {...input}
      />
    </label>
  );
}
