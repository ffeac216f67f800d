/** A page for people in place of an answer: a proxy, load balancer or login portal on the way has sent it. */
export const isHtmlPage = ({ headers }: Response): boolean =>
  /^(text\/html|application\/xhtml\+xml)\b/i.test(headers.get("content-type") ?? "");
