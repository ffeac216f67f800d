/*
 * Serves the HTML pages through which a person connects a desktop. A code form leads to POST
 * /dsh/connect, which shows the requested scopes, and its buttons lead to POST /dsh/decision,
 * which records the answer. The user code travels along in a hidden field, since the pages keep no
 * state of their own.
 */
import { type Call, Page } from "./exchange";
import type { Service } from "./service";
import { decide, findSignIn } from "./sign-in";

const ESCAPES: Record<string, string> = {
  "&": "&amp;",
  "<": "&lt;",
  ">": "&gt;",
  '"': "&quot;",
  "'": "&#39;",
};
/**
 * Replaces in a single pass, so the ampersand of an inserted entity is not escaped again: "<"
 * becomes "&lt;", not "&amp;lt;".
 */
const escapeHtml = (text: string) => text.replace(/[&<>"']/g, (letter) => ESCAPES[letter]!);

/**
 * Title and content go in as they are, so callers must escape outside text first.
 */
const page = (title: string, content: string) =>
  new Page(`<!doctype html><html lang="en"><title>${title}</title><h1>${title}</h1>${content}</html>`);

const codeForm = `<form method="post" action="/dsh/connect">
  <label>Code <input name="userCode" required></label><input type="hidden" name="intent" value="sign-in">
  <button>Continue</button></form>`;

/** Where the browser arrives with the user's code: what is asked for, and the two answers. */
function askUser(service: Service, { body }: Call) {
  // Object() turns a missing body into an empty object, which keeps the destructuring from
  // throwing.
  const { userCode } = Object(body);
  const { scopes } = findSignIn(service, userCode);
  const code = `<input type="hidden" name="userCode" value="${escapeHtml(userCode)}">`;
  return page(
    "Connect this desktop",
    `<p>${escapeHtml(userCode)} asks for:</p><ul>${scopes.map((scope) => `<li>${escapeHtml(scope)}</li>`).join("")}</ul>
     <form method="post" action="/dsh/decision">${code}
     <button name="decision" value="approved">Approve</button>
     <button name="decision" value="denied">Deny</button></form>`,
  );
}

function takeDecision(service: Service, { body }: Call) {
  const { userCode, decision } = Object(body);
  // Anything but the exact word "approved" counts as a denial, including a missing value.
  decide(service, userCode, decision === "approved" ? "approved" : "denied");
  return page("Done", "<p>You can close this page.</p>");
}

/** What a person sees in the browser, by method and path. */
export const BROWSER_PAGES: Record<string, (service: Service, call: Call) => Page> = {
  "POST /dsh/connect": askUser,
  "POST /dsh/decision": takeDecision,
  "GET /dsh/authorize": () => page("Connect a desktop", codeForm),
  "GET /accept-invite": () => page("Invitation", `<p>You are invited to Example Travel.</p>${codeForm}`),
  "GET /signup": () => page("Create an account", codeForm),
  "GET /advisor/book": () => page("Book an advisor", "<p>Nobody is here.</p>"),
};
