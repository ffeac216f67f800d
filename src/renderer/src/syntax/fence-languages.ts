/*
 * Maps the names that a code fence may give to functions that load the matching CodeMirror
 * grammar. The table holds several names in one key, parted by spaces, and the map at the end
 * gives each name its own entry. Some packages hand over a finished language; the older
 * line-by-line modes go through `lineBased` first, so a caller gets a `Language` either way.
 * Building the map imports no grammar; only calling a loader does.
 */
import type { Language, StreamParser } from "@codemirror/language";

/**
 * A failed import rejects, and `getLanguage` turns that into null. Loaders keep no result
 * themselves, so the caller has to hold on to the language, as `getLanguage` does in its own map.
 */
type Loader = () => Promise<Language>;

/**
 * The import at the top is for types only and loads nothing, which is why the package is imported
 * again here. Each call defines a new language, even for the same mode.
 */
async function lineBased(mode: StreamParser<unknown>): Promise<Language> {
  return (await import("@codemirror/language")).StreamLanguage.define(mode);
}

/** By the names a fence may give. Each is fetched when first needed, so none weighs on the page's start. */
const GRAMMARS: Record<string, Loader> = {
  "javascript js mjs cjs": async () => (await import("@codemirror/lang-javascript")).javascriptLanguage,
  // The module is the one for JavaScript, but its plain language doesn't parse tags; the JSX
  // dialect does.
  jsx: async () => (await import("@codemirror/lang-javascript")).jsxLanguage,
  "typescript ts": async () => (await import("@codemirror/lang-javascript")).typescriptLanguage,
  // Kept apart from `ts`, because `<T>x` is a type assertion in TypeScript, while in TSX that `<`
  // opens a tag.
  tsx: async () => (await import("@codemirror/lang-javascript")).tsxLanguage,
  "json jsonc json5": async () => (await import("@codemirror/lang-json")).jsonLanguage,
  "python py": async () => (await import("@codemirror/lang-python")).pythonLanguage,
  "rust rs": async () => (await import("@codemirror/lang-rust")).rustLanguage,
  "go golang": async () => (await import("@codemirror/lang-go")).goLanguage,
  java: async () => (await import("@codemirror/lang-java")).javaLanguage,
  // Plain, because an answer's snippet or an edit seldom holds the opening tag. It copes with the tag, too.
  php: async () => (await import("@codemirror/lang-php")).php({ plain: true }).language,
  "c cpp c++ cc h hpp cs csharp": async () => (await import("@codemirror/lang-cpp")).cppLanguage,
  "css scss less": async () => (await import("@codemirror/lang-css")).cssLanguage,
  "html htm vue svelte": async () => (await import("@codemirror/lang-html")).htmlLanguage,
  "xml svg": async () => (await import("@codemirror/lang-xml")).xmlLanguage,
  // The package exports a dialect, which carries its language in a field. Words that only one
  // database reserves are not keywords in the standard dialect.
  sql: async () => (await import("@codemirror/lang-sql")).StandardSQL.language,
  "yaml yml": async () => (await import("@codemirror/lang-yaml")).yamlLanguage,
  "markdown md": async () => (await import("@codemirror/lang-markdown")).markdownLanguage,

  "bash sh shell zsh console": async () =>
    lineBased((await import("@codemirror/legacy-modes/mode/shell")).shell),
  "kotlin kt kts": async () => lineBased((await import("@codemirror/legacy-modes/mode/clike")).kotlin),
  "scala sc": async () => lineBased((await import("@codemirror/legacy-modes/mode/clike")).scala),
  // Shares its module with Kotlin and Scala: `clike` exports a mode for each, and once imported it
  // is not fetched again for the next.
  dart: async () => lineBased((await import("@codemirror/legacy-modes/mode/clike")).dart),
  "objectivec objc": async () => lineBased((await import("@codemirror/legacy-modes/mode/clike")).objectiveC),
  toml: async () => lineBased((await import("@codemirror/legacy-modes/mode/toml")).toml),
  "dockerfile docker": async () =>
    lineBased((await import("@codemirror/legacy-modes/mode/dockerfile")).dockerFile),
  "powershell ps1 ps": async () =>
    lineBased((await import("@codemirror/legacy-modes/mode/powershell")).powerShell),
  lua: async () => lineBased((await import("@codemirror/legacy-modes/mode/lua")).lua),
  swift: async () => lineBased((await import("@codemirror/legacy-modes/mode/swift")).swift),
  "perl pl": async () => lineBased((await import("@codemirror/legacy-modes/mode/perl")).perl),
  "ruby rb": async () => lineBased((await import("@codemirror/legacy-modes/mode/ruby")).ruby),
  // Names must be in lower case here, since `keyOf` trims and lowers the fence's name before the
  // lookup: a fence that says `R` finds `r`, but a key `R` would never be found.
  r: async () => lineBased((await import("@codemirror/legacy-modes/mode/r")).r),
  "diff patch": async () => lineBased((await import("@codemirror/legacy-modes/mode/diff")).diff),
  "ini properties conf": async () =>
    lineBased((await import("@codemirror/legacy-modes/mode/properties")).properties),
  nginx: async () => lineBased((await import("@codemirror/legacy-modes/mode/nginx")).nginx),
  "clojure clj cljs edn": async () =>
    lineBased((await import("@codemirror/legacy-modes/mode/clojure")).clojure),
  "haskell hs": async () => lineBased((await import("@codemirror/legacy-modes/mode/haskell")).haskell),
  "erlang erl": async () => lineBased((await import("@codemirror/legacy-modes/mode/erlang")).erlang),
  "groovy gradle": async () => lineBased((await import("@codemirror/legacy-modes/mode/groovy")).groovy),
  cmake: async () => lineBased((await import("@codemirror/legacy-modes/mode/cmake")).cmake),
  "julia jl": async () => lineBased((await import("@codemirror/legacy-modes/mode/julia")).julia),
  "fsharp fs": async () => lineBased((await import("@codemirror/legacy-modes/mode/mllike")).fSharp),
  "ocaml ml": async () => lineBased((await import("@codemirror/legacy-modes/mode/mllike")).oCaml),
  "pascal pas": async () => lineBased((await import("@codemirror/legacy-modes/mode/pascal")).pascal),
  "fortran f90": async () => lineBased((await import("@codemirror/legacy-modes/mode/fortran")).fortran),
  "verilog sv": async () => lineBased((await import("@codemirror/legacy-modes/mode/verilog")).verilog),
  vhdl: async () => lineBased((await import("@codemirror/legacy-modes/mode/vhdl")).vhdl),
  "scheme scm": async () => lineBased((await import("@codemirror/legacy-modes/mode/scheme")).scheme),
  "lisp commonlisp": async () =>
    lineBased((await import("@codemirror/legacy-modes/mode/commonlisp")).commonLisp),
  tcl: async () => lineBased((await import("@codemirror/legacy-modes/mode/tcl")).tcl),
  "protobuf proto": async () => lineBased((await import("@codemirror/legacy-modes/mode/protobuf")).protobuf),
  "coffeescript coffee": async () =>
    lineBased((await import("@codemirror/legacy-modes/mode/coffeescript")).coffeeScript),
  // Read with the C mode, so words that C doesn't reserve get no keyword colour.
  lsl: async () => lineBased((await import("@codemirror/legacy-modes/mode/clike")).c),
};

/**
 * The key `rust rs` becomes two entries that share one loader. A name that stood in two keys would
 * get the later loader, as a `Map` keeps the last value, so a name belongs in one key only. Unlike
 * the plain object, the map has no inherited names: a fence called `constructor` finds nothing.
 */
export const LANGUAGE_FACTORIES: ReadonlyMap<string, Loader> = new Map(
  Object.entries(GRAMMARS).flatMap(([names, load]) => names.split(" ").map((name) => [name, load] as const)),
);
