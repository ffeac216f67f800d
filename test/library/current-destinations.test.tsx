// @vitest-environment happy-dom

import { CurrentDestinations } from "@renderer/library/current-destinations";
import type { CurrentDestinations as Reply } from "@shared/records/destinations";
import type { ZolModel } from "@shared/records/zol-model";
import { renderWithTexts } from "@test/support/render";
import { act, cleanup, fireEvent, screen } from "@testing-library/react";
import { afterEach, expect, test, vi } from "vitest";

afterEach(() => {
  cleanup();
  vi.unstubAllGlobals();
});

test("the keyboard stays on the way through the trips, also at either end and while they load", async () => {
  let answer: (reply: { ok: true; value: Reply }) => void = () => {};
  const currentDestinations = vi.fn((_id: string, _offset: number) => new Promise((done) => (answer = done)));
  vi.stubGlobal("oruDesktop", { zol: { currentDestinations, onChanged: () => () => {} } });
  const reply = (nextOffset: number | null) =>
    act(async () => answer({ ok: true, value: { destinations: [], partialLegs: false, nextOffset } }));
  const focused = () => document.activeElement?.textContent;
  const press = () => act(async () => fireEvent.click(document.activeElement!));

  renderWithTexts(
    <CurrentDestinations workspaceId="ws" model={{} as ZolModel} readKey="test">
      {() => null}
    </CurrentDestinations>,
  );
  expect(screen.queryByRole("button")).toBeNull();
  await reply(100);
  screen.getByRole("button", { name: "More trips" }).focus();
  await press();
  expect(focused()).toBe("More trips");
  // Nobody knows yet where the next ones begin.
  await press();
  await reply(null);
  expect(focused()).toBe("Previous trips");
  await press();
  expect(focused()).toBe("More trips");
  await reply(100);
  expect(focused()).toBe("More trips");
  expect(currentDestinations.mock.calls.map(([, offset]) => offset)).toEqual([0, 100, 0]);
});
