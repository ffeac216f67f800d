// @vitest-environment happy-dom

import { conversationsReply } from "@renderer/comms/conversations/conversation";
import { CommsConversationBrowser } from "@renderer/comms/conversations/conversation-browser";
import { renderWithTexts } from "@test/support/render";
import { act, fireEvent, screen } from "@testing-library/react";
import { expect, test, vi } from "vitest";

// The list is rendered again in place, so the component keeps its state between the steps. That is
// what could bring a dropped choice back to life.
test("a chosen channel that is gone narrows the list no more, also once it is back", async () => {
  const ways = {
    request: vi.fn(),
    onLoadMore: vi.fn(),
    onOpenPeople: vi.fn(),
    onOpenTopics: vi.fn(),
    onOpenConnections: vi.fn(),
  };
  const ben = { id: "a", channel: "sms", name: "Ben" };
  const family = { id: "b", channel: "whatsapp", name: "Family" };
  const browser = (...items: object[]) => (
    <CommsConversationBrowser data={conversationsReply.parse({ items })} loading={false} {...ways} />
  );
  // Tells which of the two names are on screen, in this fixed order whatever the order of the
  // list.
  const names = () => ["Ben", "Family"].filter((name) => screen.queryByText(name));

  const { rerender } = await act(async () => renderWithTexts(browser(ben, family)));
  await act(async () =>
    fireEvent.change(screen.getByLabelText("Channels"), { target: { value: "whatsapp" } }),
  );
  expect(names()).toEqual(["Family"]);
  // WhatsApp is gone with its only conversation, so Ben shows although another channel was chosen.
  await act(async () => rerender(browser(ben)));
  expect(names()).toEqual(["Ben"]);
  // The channel returns, but the choice was forgotten and both are listed.
  await act(async () => rerender(browser(ben, family)));
  expect(names()).toEqual(["Ben", "Family"]);
});
