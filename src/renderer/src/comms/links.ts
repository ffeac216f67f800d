const MAIL_HOST = "mail.google.com";

/** The normalised address of a mail, which only the mail provider's own pages show. */
export function mailLink(text: string): string | null {
  const url = URL.canParse(text) ? new URL(text) : null;
  return url?.protocol === "https:" && url.hostname === MAIL_HOST ? url.href : null;
}
