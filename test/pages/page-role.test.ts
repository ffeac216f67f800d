/*
 * Checks pageRole for a template collection and a plain page when no records were read: with the
 * error "disconnected" isRich is false, with "offline" or no error it is true, for both pages
 * alike.
 */
import { pageRole } from "@renderer/pages/canvas/page-role";
import { contentPage } from "@test/support/content";
import { expect, test } from "vitest";

test("a collection shows its writing and subpages first where the workspace has no records", () => {
  const clients = contentPage("c", { source: { kind: "template", id: "builtin-travel/1/clients" } });
  const home = contentPage("home");
  const isRich = (page: typeof home, error: string | null) =>
    pageRole({ value: null, error }, page, page, false).isRich;
  for (const page of [clients, home]) {
    expect([isRich(page, "disconnected"), isRich(page, "offline"), isRich(page, null)]).toEqual([
      false,
      true,
      true,
    ]);
  }
});
