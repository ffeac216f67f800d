import { tagHighlighter, tags } from "@lezer/highlight";
import "./highlight-style.css";

/**
 * Gives code only class names; their colours are the theme's variables, so a theme switch restyles without
 * parsing again. A tag that is not listed takes after its parent (a line comment after "comment").
 */
export const themedHighlightStyle = tagHighlighter([
  { tag: [tags.keyword, tags.macroName, tags.special(tags.variableName)], class: "syntax syntax-keyword" },
  {
    tag: [tags.atom, tags.bool, tags.null, tags.constant(tags.name), tags.standard(tags.name)],
    class: "syntax syntax-constant",
  },
  { tag: [tags.string, tags.regexp, tags.escape, tags.inserted], class: "syntax syntax-string" },
  { tag: tags.comment, class: "syntax syntax-comment" },
  {
    tag: [
      tags.function(tags.variableName),
      tags.function(tags.propertyName),
      tags.labelName,
      tags.definition(tags.name),
    ],
    class: "syntax syntax-function",
  },
  { tag: [tags.typeName, tags.className, tags.namespace, tags.self], class: "syntax syntax-type" },
  { tag: [tags.propertyName, tags.monospace], class: "syntax syntax-property" },
  { tag: [tags.variableName, tags.definition(tags.variableName)], class: "syntax syntax-variable" },
  { tag: [tags.number, tags.color, tags.unit, tags.changed], class: "syntax syntax-number" },
  { tag: [tags.operator, tags.punctuation], class: "syntax syntax-operator" },
  { tag: tags.tagName, class: "syntax syntax-tag" },
  { tag: tags.heading, class: "syntax syntax-heading" },
  { tag: tags.list, class: "syntax syntax-list" },
  { tag: tags.quote, class: "syntax syntax-quote" },
  { tag: [tags.link, tags.url], class: "syntax syntax-link" },
  { tag: [tags.invalid, tags.deleted], class: "syntax syntax-invalid" },
  { tag: tags.meta, class: "syntax syntax-meta" },
  { tag: [tags.processingInstruction, tags.contentSeparator], class: "syntax syntax-mark" },
  { tag: tags.strong, class: "font-bold" },
  { tag: tags.emphasis, class: "italic" },
  { tag: tags.strikethrough, class: "line-through" },
]);
