import { bodyText } from "@shared/content/body-text";

const MAX_LENGTH = 240;
/** A link with its words, or the address behind those of a mention. */
const LINK = /!?\[((?:\\.|[^\\[\]])*)\]\((?:\\.|[^\\()\s])+\)|(?<! ) *\(oru-content:[^()\s]*\)/g;

/** How the workspace's own page on a place or an item begins. Of what it links to, only the words stand there. */
export function GuideExcerpt({ body }: { body: string }) {
  const text = bodyText(body.replace(LINK, "$1"));
  return (
    <p className="read mb-3 whitespace-pre-wrap wrap-anywhere empty:hidden">
      {text.slice(0, MAX_LENGTH)}
      {text.length > MAX_LENGTH && "…"}
    </p>
  );
}
