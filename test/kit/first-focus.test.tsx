// @vitest-environment happy-dom

import { LongForm } from "@renderer/kit/long-form";
import { renderWithTexts } from "@test/support/render";
import { screen } from "@testing-library/react";
import { expect, test, vi } from "vitest";

test("a form has its first focus before the next frame, which a busy machine draws late", async () => {
  vi.spyOn(window, "requestAnimationFrame").mockReturnValue(1);
  renderWithTexts(
    <LongForm title="Add Place" submitLabel="Create" onClose={() => {}} onSubmit={() => {}} startsInField>
      <input aria-label="Name" />
      <input aria-label="Parent" />
    </LongForm>,
  );
  await Promise.resolve();
  expect(document.activeElement).toBe(screen.getByLabelText("Name"));
});
