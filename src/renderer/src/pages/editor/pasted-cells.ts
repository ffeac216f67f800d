/** A cell with several paragraphs has a line for each. Without an end between them, their words would run together. */
export function withCellLines(html: string): string {
  const { body } = new DOMParser().parseFromString(html, "text/html");
  for (const line of body.querySelectorAll(":is(td, th) :is(p, div, li) + :is(p, div, li)"))
    line.prepend(body.ownerDocument.createElement("br"));
  return body.innerHTML;
}
