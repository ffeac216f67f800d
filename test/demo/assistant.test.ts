import { openCopilot } from "@test/assistant/open-copilot";
import { startHostedService } from "@test/support/hosted-service";
import { expect, it } from "vitest";
import { assistantTurns, SUGGESTED_QUESTION } from "./assistant-turns.mjs";

it("the demo's Sefa reads the trip and leaves a change of its plan for review", async () => {
  const service = await startHostedService();
  const { ask, bridge, shell, workspace } = await openCopilot({ turns: assistantTurns });
  shell.dialogs.open.mockResolvedValueOnce([service.credentialFile]);
  await bridge.zol.connect(workspace.id);
  // The second round shows that the question can be repeated when a draft already exists.
  for (let time = 1; time <= 2; time++) {
    const { messages, error } = await ask(SUGGESTED_QUESTION);
    expect(error).toBeNull();
    // The draft hangs on the message before the closing text.
    expect(messages.at(-2)?.artifacts).toMatchObject([
      { kind: "trip-plan", reference: service.reference("trip", "trip-japan") },
    ]);
    expect(messages.at(-1)?.text).toMatch("leaves at 10:30. I drafted a change to the one at 13:00");
  }
});
