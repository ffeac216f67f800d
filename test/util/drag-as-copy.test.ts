// @vitest-environment happy-dom
import { dragAsCopy } from "@renderer/util/drag-as-copy";
import { expect, onTestFinished, test } from "vitest";

test("words that are dragged move within their field, and stay there when they are dragged into another", () => {
  onTestFinished(dragAsCopy());
  document.body.innerHTML = "<div contenteditable><p>Whales</p></div><textarea></textarea>";
  const [page, line, box] = ["div", "p", "textarea"].map((name) => document.querySelector(name)!);
  const isKept = (from: Element, to: Element) => {
    to.dispatchEvent(new Event("drop", { bubbles: true }));
    const removal = { inputType: "deleteByDrag", bubbles: true, cancelable: true };
    return !from.dispatchEvent(new InputEvent("beforeinput", removal));
  };
  expect([isKept(page!, line!), isKept(page!, box!), isKept(box!, box!), isKept(box!, line!)]).toEqual([
    false,
    true,
    false,
    true,
  ]);
});
