const MAIL_HOST = "mail.google.com";

function parsed(text: string): URL | null {
  return URL.canParse(text) ? new URL(text) : null;
}

/** The normalised address of a link in a message, unless it is no plain web address. */
export function webLink(text: string): string | null {
  const url = parsed(text);
  const plain = url && /^https?:$/.test(url.protocol) && !url.username && !url.password;
  return plain ? url.href : null;
}

/** The normalised address of a mail, which only the mail provider's own pages show. */
export function mailLink(text: string): string | null {
  const url = parsed(text);
  return url?.protocol === "https:" && url.hostname === MAIL_HOST ? url.href : null;
}
