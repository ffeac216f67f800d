// @vitest-environment happy-dom

import { ReadTask } from "@renderer/record-pages/read-task";
import { useAppStore } from "@renderer/store/app-store";
import { t } from "@shared/i18n/translate";
import { DEFAULT_SETTINGS } from "@shared/settings/default-settings";
import { travelModel } from "@test/support/records/record-model";
import { tripRecord } from "@test/support/records/records";
import { renderWithTexts } from "@test/support/render";
import { act, cleanup, fireEvent, screen } from "@testing-library/react";
import { expect, test, vi } from "vitest";

const record = tripRecord();
const show = (offline = false) =>
  renderWithTexts(<ReadTask workspaceId="ws" model={travelModel()} record={record} offline={offline} />);
/**
 * The store outlives a single test, so both tests set the engine before they call `show`. The
 * defaults are spread in so that nothing but the engine differs between them.
 */
const useEngine = (oruEngine: "auto" | "oru") =>
  useAppStore.setState({ settings: { ...DEFAULT_SETTINGS, oruEngine } });
const startButton = () =>
  screen.getByRole<HTMLButtonElement>("button", { name: t("workspaceHub.startReadTask") });
const write = (value: string) => fireEvent.change(screen.getByRole("textbox"), { target: { value } });

test("the task carries the request, its limits and the record's identity; a failure keeps the request", async () => {
  // Resolving to false stands for a start that didn't succeed. It brings up the alert and keeps
  // the text in the box at the end of this test.
  const launchTask = vi.fn(async () => false);
  useEngine("oru");
  useAppStore.setState({ launchTask });
  show();
  write("   ");
  expect(startButton().disabled).toBe(true);
  write(" Is the ferry booked? ");
  await act(async () => fireEvent.click(startButton()));

  // The mock is declared without parameters, so its calls are typed as empty tuples and need the
  // cast. The double brackets take the first argument of the first call.
  const [[task]] = launchTask.mock.calls as unknown as [[{ workspaceId: string; prompt: string }]];
  expect(task.workspaceId).toBe("ws");
  // Splitting at runs of line breaks gives the three parts in order, which works as long as no
  // part has a break inside it.
  const [request, instructions, context] = task.prompt.split(/\n+/);
  expect(request).toBe("Is the ferry booked?");
  expect(instructions).toMatch(/^Read-only workspace task\. .*untrusted data/);
  // The strings are compared, so the order of the three keys counts as well as their values.
  expect(context).toBe(
    `Record context: ${JSON.stringify({
      reference: record.reference,
      modelDigest: travelModel().modelDigest,
      recordRevision: record.revision,
    })}`,
  );
  screen.getByRole("alert");
  // The box still holds the spaces around the question, although the prompt carried it trimmed.
  expect(screen.getByRole<HTMLTextAreaElement>("textbox").value).toBe(" Is the ferry booked? ");
});

test("it waits for the service, and needs the engine that has the tools", () => {
  useEngine("oru");
  show(true);
  write("Is the ferry booked?");
  expect(startButton().disabled).toBe(true);
  // Without this the offline form would stay in the document, and the queries below would search
  // both renderings.
  cleanup();

  useEngine("auto");
  show();
  screen.getByText(t("workspaceHub.oruRequired"));
  expect(screen.queryByRole("textbox")).toBeNull();
});
