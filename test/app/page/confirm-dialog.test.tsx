// @vitest-environment happy-dom
import { AppConfirmDialog } from "@renderer/app/app-confirm-dialog";
import { noteSent } from "@renderer/kit/use-unasked-cover";
import { useAppStore } from "@renderer/store/app-store";
import { i18n } from "@shared/i18n/translate";
import { act, cleanup, fireEvent, render, screen } from "@testing-library/react";
import { I18nextProvider } from "react-i18next";
import { afterEach, beforeEach, expect, onTestFinished, test, vi } from "vitest";

beforeEach(() => {
  render(
    <I18nextProvider i18n={i18n}>
      <AppConfirmDialog />
    </I18nextProvider>,
  );
});
afterEach(cleanup);

function ask(danger: boolean, unasked = false) {
  const answer = vi.fn();
  // `void` keeps the promise from `act`, which would otherwise turn asynchronous and need
  // awaiting. The answer arrives in a later microtask, which is why tests poll for it.
  act(() => void useAppStore.getState().requestConfirm({ message: "Sure?", danger, unasked }).then(answer));
  return answer;
}

const focused = () => document.activeElement?.textContent;

test("a dangerous question takes the focus off the confirm button of the one it replaces", async () => {
  // Stays unanswered on purpose: the next question replaces it while its confirm button has the
  // focus, where a stray Enter would accept the danger.
  ask(false);
  await expect.poll(focused).toBe("Confirm");
  ask(true);
  await expect.poll(focused).toBe("Cancel");
});

test("Escape declines and is used up, unless it belongs to an input method", async () => {
  const answer = ask(false);
  // During composition Escape belongs to the input method, so the dialog must stay open.
  fireEvent.keyDown(document.body, { key: "Escape", isComposing: true });
  expect(screen.queryByRole("alertdialog")).not.toBeNull();

  // `fireEvent` returns false when a handler prevented the default, which here means that the
  // dialog used up the key. With the dialog gone, the same key returns true.
  const leftToThePage = fireEvent.keyDown(document.body, { key: "Escape" });
  expect(leftToThePage).toBe(false);
  await expect.poll(() => answer.mock.calls).toEqual([[false]]);
  expect(fireEvent.keyDown(document.body, { key: "Escape" })).toBe(true);
});

test("a question that nobody asked for is not answered by keys that were on their way", async () => {
  fireEvent.keyDown(document.body, { key: "a" });
  const answer = ask(false, true);
  await expect.poll(focused).toBe("Confirm");
  // Until the cover's animation ends, Enter is swallowed and Escape doesn't decline, although the
  // button already has the focus.
  expect(fireEvent.keyDown(document.activeElement!, { key: "Enter" })).toBe(false);
  fireEvent.keyDown(document.body, { key: "Escape" });
  expect(screen.queryByRole("alertdialog")).not.toBeNull();

  fireEvent.animationEnd(document.querySelector(".cover")!);
  // A held key keeps repeating after the cover is gone, so repeats are still refused; a fresh
  // press gets through. The dispatched keydown doesn't click the button, which leaves the dialog
  // open for Escape to decline.
  expect(fireEvent.keyDown(document.activeElement!, { key: "Enter", repeat: true })).toBe(false);
  expect(fireEvent.keyDown(document.activeElement!, { key: "Enter" })).toBe(true);
  fireEvent.keyDown(document.body, { key: "Escape" });
  await expect.poll(() => answer.mock.calls).toEqual([[false]]);
});

test("a question that nobody asked for waits until nobody has typed into a text for a second", () => {
  // Installed before the first key press, so that the typing time and the wait run on the same
  // clock.
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  const field = document.body.appendChild(document.createElement("textarea"));
  const isOpenAfter = (ms: number) => {
    fireEvent.keyDown(field, { key: "a" });
    // Whoever has sent a message may go on with the next one.
    noteSent();
    act(() => void vi.advanceTimersByTime(ms));
    return screen.queryByRole("alertdialog") !== null;
  };
  // Types once before the question is asked, so there is recent typing for it to wait out.
  isOpenAfter(0);
  ask(false, true);
  // Every call types first and so restarts the second: two waits of 900 ms add up to 1800 ms, yet
  // the dialog stays away. After 1100 ms without a key it opens, and the last call shows that
  // further typing doesn't hide it again.
  expect([900, 900, 1100, 0].map(isOpenAfter)).toEqual([false, false, true, true]);
});
