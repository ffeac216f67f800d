// @vitest-environment happy-dom

import { Button } from "@renderer/kit/button";
import { DialogBox, DialogOverlay } from "@renderer/kit/dialog";
import { useKeptFocus } from "@renderer/kit/use-kept-focus";
import { renderWithTexts } from "@test/support/render";
import { fireEvent, screen, waitFor } from "@testing-library/react";
import { useRef, useState } from "react";
import { expect, test } from "vitest";

test("a button that is disabled once its work is done hands the focus on", async () => {
  function Bar() {
    const bar = useRef<HTMLDivElement>(null);
    const [done, setDone] = useState(false);
    // The second argument names where the focus goes, here the bar itself. Its tabIndex of -1 lets
    // a script focus it without making it a stop for the Tab key.
    useKeptFocus(bar, () => bar.current, { whenDisabled: true });
    return (
      <div ref={bar} role="toolbar" tabIndex={-1}>
        <Button disabled={done} onClick={() => setDone(true)}>
          Reject
        </Button>
      </div>
    );
  }
  renderWithTexts(<Bar />);
  const button = screen.getByRole("button");
  // fireEvent.click sends the event alone and moves no focus, so the button has to be given it
  // first.
  button.focus();
  fireEvent.click(button);
  await waitFor(() => expect(document.activeElement).toBe(screen.getByRole("toolbar")));
});

test("a Tab key that is held down doesn't leave a dialog between two frames", () => {
  renderWithTexts(
    <DialogOverlay onDismiss={() => {}}>
      <DialogBox prompt="Allow edit?" onCancel={() => {}} />
    </DialogOverlay>,
  );
  const guards = document.querySelectorAll("[data-base-ui-focus-guard]");
  // Without this the loop below could pass by checking no guard at all.
  expect(guards.length).toBeGreaterThan(1);
  // The guards stand at the edges of the dialog. A Tab pressed on one is prevented, so it can't
  // carry the focus out before the guard has sent it back; on the dialog's own button Tab works as
  // usual.
  for (const guard of guards) expect(fireEvent.keyDown(guard, { key: "Tab" })).toBe(false);
  expect(fireEvent.keyDown(screen.getByRole("button"), { key: "Tab" })).toBe(true);
});
