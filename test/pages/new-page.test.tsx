// @vitest-environment happy-dom

import { ContentBoard } from "@renderer/pages/board/content-board";
import { act, fireEvent, screen, waitFor } from "@testing-library/react";
import { type ComponentProps, useState } from "react";
import { expect, test } from "vitest";
import { contentBridge, showContent } from "./show-content";

/**
 * Handed out by Board when it renders, so it can't be used before showContent is done.
 */
let setOnline: (online: boolean) => void;

function Board(props: ComponentProps<typeof ContentBoard>) {
  const [online, set] = useState(true);
  setOnline = set;
  // The later canWrite wins over the one in props. The same board stays mounted through the
  // outage, so it can still know that the name was asked for.
  return <ContentBoard {...props} canWrite={online} />;
}

test("a new page asks for its name once, and not again after an outage", async () => {
  contentBridge();
  await showContent((content) => <Board {...content} mode="pages" embedded={false} />);
  fireEvent.click(screen.getAllByRole("button", { name: "New page" })[0]!);
  const title = () => screen.getByRole("textbox", { name: "Page title" });
  await waitFor(() => expect(document.activeElement).toBe(title()));

  title().blur();
  act(() => setOnline(false));
  act(() => setOnline(true));
  // Gives a focus that is set with the next frame time to happen; checked at once, the test could
  // pass too early.
  await new Promise((drawn) => requestAnimationFrame(drawn));
  expect(document.activeElement).not.toBe(title());
});
