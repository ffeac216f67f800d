import { dialogOnDemand, onDemand } from "@renderer/kit/on-demand";
import { useFileIntake } from "./file-intake";
import { useFileDrag } from "./use-file-drag";

const IntakeWizard = dialogOnDemand(async () => (await import("./wizard/intake-wizard")).IntakeWizard);
const IntakeDropOverlay = onDemand(
  async () => (await import("./intake-drop-overlay")).IntakeDropOverlay,
  "line",
);
const IntakeRefusal = onDemand(async () => (await import("./intake-refusal")).IntakeRefusal, "line");

/** Takes in the files that are dropped on the window, and shows the open import. */
export function FileIntakeHost() {
  const { request, refusal, close } = useFileIntake();

  const dragging = useFileDrag(async (workspaceId, files) => {
    // Its rules would bring their library into the first load.
    const { launchIntake } = await import("./launch-intake");
    await launchIntake(workspaceId, undefined, files);
  });

  return (
    <>
      {dragging && <IntakeDropOverlay />}
      {refusal && (
        <IntakeRefusal reason={refusal} onClose={() => useFileIntake.setState({ refusal: null })} />
      )}
      {request && <IntakeWizard key={request.nonce} request={request} onClose={close} />}
    </>
  );
}
