// @vitest-environment happy-dom

import { conversation as readConversation } from "@renderer/comms/conversations/conversation";
import { CommsClientSharePanel } from "@renderer/comms/sharing/client-share-panel";
import type { CommsEnvelope } from "@shared/comms/comms-request";
import { renderWithTexts } from "@test/support/render";
import { act, cleanup, screen } from "@testing-library/react";
import { afterEach, expect, test } from "vitest";

// Unmounts the panel, since screen searches the whole document and would also find what an earlier
// test left there.
afterEach(cleanup);

test("a conversation that couldn't be reviewed can be reviewed again in place", async () => {
  // Read at the time of each request, so changing it lets the retry succeed without rendering the
  // panel again.
  let isAway = true;
  const conversation = readConversation.parse({ id: "c", channel: "email", chat_id: "thread-1" });
  const request = async () => {
    if (isAway) throw new Error("offline");
    return { preview: { chatName: "Lisbon in spring" } } as unknown as CommsEnvelope;
  };
  // The async act lets the request settle and the panel render before the next query looks at the
  // screen.
  const press = (name: RegExp) => act(async () => screen.getByRole("button", { name }).click());
  await act(async () =>
    renderWithTexts(<CommsClientSharePanel conversation={conversation} request={request} />),
  );
  await press(/^Share this conversation/);
  // getByText throws when nothing matches, so these bare calls are assertions too.
  screen.getByText("Morlex can’t be reached. Try again once you are connected.");
  isAway = false;
  await press(/^Retry$/);
  screen.getByText(/^Lisbon in spring/);
  expect(screen.queryByRole("button", { name: "Retry" })).toBeNull();
});
