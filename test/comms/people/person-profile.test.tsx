// @vitest-environment happy-dom

import { CommsPersonProfile } from "@renderer/comms/people/person-profile";
import { renderWithTexts } from "@test/support/render";
import { act, screen } from "@testing-library/react";
import { expect, test, vi } from "vitest";

test("a person's days are called unavailable only once they have been asked for", async () => {
  const waiting: ((reply: object) => void)[] = [];
  const request = () => new Promise((resolve) => waiting.push(resolve));
  vi.stubGlobal("oruDesktop", { comms: { request } });
  await act(async () =>
    renderWithTexts(
      <CommsPersonProfile personId="person:ada" name="Ada" onBack={vi.fn()} onOpenConnections={vi.fn()} />,
    ),
  );
  const isCalledUnavailable = () => screen.queryByText(/^Activity days are unavailable/) !== null;
  expect(isCalledUnavailable()).toBe(false);
  while (waiting.length > 0) await act(async () => waiting.shift()!({}));
  expect(isCalledUnavailable()).toBe(true);
});
