// @vitest-environment happy-dom

import { ProjectBranchSelector } from "@renderer/git/project-branch-selector";
import { type GitConveyorStatus, NOT_A_REPOSITORY_STATUS } from "@shared/git/types";
import { renderWithTexts } from "@test/support/render";
import { act, fireEvent, screen } from "@testing-library/react";
import { expect, test, vi } from "vitest";

test("a failure that was dismissed comes back only after git has answered in between", async () => {
  const status = vi.fn(async (): Promise<GitConveyorStatus> => {
    throw new Error("Git is not installed");
  });
  vi.stubGlobal("oruDesktop", {
    git: { status, localBranches: async () => [] },
    onFileChange: () => () => {},
  });
  const readAgain = () => act(async () => void fireEvent.focus(window));
  const failure = () => screen.queryByText("Git is not installed");

  await act(async () => void renderWithTexts(<ProjectBranchSelector workspaceId="a" />));
  expect(failure()).not.toBeNull();
  fireEvent.click(screen.getByRole("button", { name: "Dismiss" }));
  await readAgain();
  expect(failure()).toBeNull();

  status.mockResolvedValueOnce(NOT_A_REPOSITORY_STATUS);
  await readAgain();
  await readAgain();
  expect(failure()).not.toBeNull();
});
