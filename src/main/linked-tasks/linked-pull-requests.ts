// Content of pull requests, which later ships must find again: never translated.
const LINKED_PULL_REQUESTS_START = "<!-- oru-desktop:linked-pull-requests -->";
const LINKED_PULL_REQUESTS_END = "<!-- /oru-desktop:linked-pull-requests -->";
const LINKED_PULL_REQUESTS_HEADING = "### Linked pull requests";

export interface PullRequestLink {
  name: string;
  url: string;
}

function withoutLinkedSection(body: string): string {
  const start = body.indexOf(LINKED_PULL_REQUESTS_START);
  const end = body.indexOf(LINKED_PULL_REQUESTS_END);
  if (start < 0 || end < start) return body;
  return body.slice(0, start) + body.slice(end + LINKED_PULL_REQUESTS_END.length);
}

/** A description with its section of links replaced, or added at the end. */
export function withLinkedPullRequests(body: string, links: readonly PullRequestLink[]): string {
  const ownText = withoutLinkedSection(body).trim();
  if (links.length === 0) return ownText;
  const section = [
    LINKED_PULL_REQUESTS_START,
    LINKED_PULL_REQUESTS_HEADING,
    ...links.map(({ name, url }) => `- ${name}: ${url}`),
    LINKED_PULL_REQUESTS_END,
  ].join("\n");
  return ownText ? `${ownText}\n\n${section}` : section;
}
