/** The page's address: the same on every run, in development too, so that its local storage survives. */
export const APP_ORIGIN = "http://app.oru.localhost";

/** The one rule that tells the application's own page from any other content. */
export function isTrustedRendererUrl(frameUrl: string): boolean {
  return URL.canParse(frameUrl) && new URL(frameUrl).origin === APP_ORIGIN;
}
