import type { Session } from "../browser/protocol";
import type { Tab } from "../browser/tab";
import { HTML_PREVIEW_ORIGIN, PDF_PREVIEW_ORIGIN, type Previews } from "../previews/previews";
import { isTrustedRendererUrl } from "../renderer-origin";
import type { Credentials } from "../server/proxy-login";

/**
 * Decides on every document that a session's frames ask for. A refused frame keeps what it shows. `outerFrame` is the
 * page's frame that they are in, where the session is not the page's own.
 */
export type DocumentGuard = (session: Session, outerFrame?: string) => Promise<unknown>;

export function createDocumentGuard(tab: Tab, previews: Previews, proxyLogin: Credentials): DocumentGuard {
  /** Only these may go out. The page also shows mails, whose links lead nowhere even beside a trusted preview. */
  const previewFrames = new Set<string>();

  function mayLoadInFrame(url: string, frameId: string): boolean {
    const { origin, protocol } = new URL(url);
    if (origin === HTML_PREVIEW_ORIGIN) previewFrames.add(frameId);
    // The PDF viewer is made of frames that the browser serves itself.
    if (protocol === "chrome-extension:" || [HTML_PREVIEW_ORIGIN, PDF_PREVIEW_ORIGIN].includes(origin))
      return true;
    return !isTrustedRendererUrl(url) && previewFrames.has(frameId) && previews.mayGoOut();
  }

  return (session, outerFrame) => {
    session.on("Fetch.requestPaused", ({ requestId, frameId, request: { url } }) => {
      const isAllowed = frameId === tab.id ? isOwnPage(url) : mayLoadInFrame(url, outerFrame ?? frameId);
      if (isAllowed) session.post("Fetch.continueRequest", { requestId });
      // Any other reason would paint an error page.
      else session.post("Fetch.failRequest", { requestId, errorReason: "Aborted" });
    });
    return answerLogins(session, proxyLogin);
  };
}

function answerLogins(session: Session, proxyLogin: Credentials): Promise<unknown> {
  // A preview's document is the first request for which our server wants the login.
  session.on("Fetch.authRequired", ({ requestId, authChallenge: { source } }) =>
    session.post("Fetch.continueWithAuth", {
      requestId,
      authChallengeResponse:
        source === "Proxy" ? { response: "ProvideCredentials", ...proxyLogin } : { response: "Default" },
    }),
  );
  return session.send("Fetch.enable", {
    handleAuthRequests: true,
    patterns: [
      { urlPattern: "*", resourceType: "Document" },
      // With its network process the browser forgets the login, and would ask the user for it.
      { urlPattern: `${HTML_PREVIEW_ORIGIN}/*` },
    ],
  });
}

/** A relative link in rendered text has the page's origin too, but would replace it with "not found". */
function isOwnPage(url: string): boolean {
  return isTrustedRendererUrl(url) && ["/", "/index.html"].includes(new URL(url).pathname);
}

/**
 * The injected script objects to every unload, so the browser asks before each, and the host answers.
 * A question that no navigation came before is the user closing the window.
 */
export function guardUnload({ session, id }: Tab, onCloseRequested: () => void): void {
  let destination: string | undefined;
  const headFor = (frameId: string, url?: string) => {
    if (frameId === id) destination = url;
  };
  session.on("Page.frameRequestedNavigation", ({ frameId, url }) => headFor(frameId, url));
  session.on("Page.frameStartedNavigating", ({ frameId, url }) => headFor(frameId, url));
  session.on("Page.frameStoppedLoading", ({ frameId }) => headFor(frameId));
  session.on("Page.frameClearedScheduledNavigation", ({ frameId }) => headFor(frameId));
  session.on("Page.navigatedWithinDocument", ({ frameId }) => headFor(frameId));

  session.on("Page.frameNavigated", ({ frame }) => {
    headFor(frame.id);
    // The browser asks only for a page that the user has touched.
    if (frame.id === id) session.post("Runtime.evaluate", { expression: "0", userGesture: true });
  });

  session.on("Page.javascriptDialogOpening", ({ type }) => {
    if (type !== "beforeunload") return;
    const url = destination;
    destination = undefined;
    // At once, with nothing awaited: after a few frames the question would be on the screen.
    session.post("Page.handleJavaScriptDialog", { accept: url !== undefined && isOwnPage(url) });
    if (url === undefined) onCloseRequested();
  });
}
