/*
 * Gets scripts and guards into the iframes and workers below a session before their own code runs.
 * The browser attaches to each new target paused; a frame is set up and then watched in the same
 * way for targets nested in it, while a worker gets at most one script. Last of all the target is
 * told to run.
 */
import { PREVIEW_KEY_BINDING } from "@shared/shell/page-boot";
import type { Session } from "../browser/protocol";
import type { DocumentGuard } from "./navigation";

const WORLD_NAME = "oru";

interface SubtargetOptions {
  previewScript: string;
  /** None inside a preview: only the page's own workers may reach the custom schemes. */
  workerScript: string | undefined;
  guardDocuments: DocumentGuard;
  onKey(chord: string): void;
}

function prepareFrame(frame: Session, frameId: string, options: SubtargetOptions): Promise<unknown> {
  frame.on(
    "Runtime.bindingCalled",
    ({ name, payload }) => name === PREVIEW_KEY_BINDING && options.onKey(payload),
  );
  frame.post("Page.enable");
  frame.post("Runtime.enable");
  // The binding exists only in the isolated world, where the preview script runs too; the
  // preview's own scripts don't see it.
  frame.post("Runtime.addBinding", { name: PREVIEW_KEY_BINDING, executionContextName: WORLD_NAME });
  frame.post("Page.addScriptToEvaluateOnNewDocument", {
    source: options.previewScript,
    worldName: WORLD_NAME,
    runImmediately: true,
  });
  return Promise.all([
    options.guardDocuments(frame, frameId),
    prepareSubtargets(frame, {
      ...options,
      workerScript: undefined,
      // Nested frames count as the outermost one: for B inside A, the inner call passes B's id,
      // which is dropped here for A's.
      guardDocuments: (inner) => options.guardDocuments(inner, frameId),
    }),
  ]);
}

/** Every frame and worker below the session starts paused, and goes on once its script and guards are in place. */
export function prepareSubtargets(parent: Session, options: SubtargetOptions): Promise<unknown> {
  parent.on("Target.attachedToTarget", ({ sessionId, targetInfo: { type, targetId } }) => {
    const session = parent.child(sessionId);
    if (type === "iframe") {
      prepareFrame(session, targetId, options).catch(() => {});
    } else if (type === "worker" && options.workerScript) {
      session.post("Runtime.evaluate", { expression: options.workerScript });
    }
    // The setup above is sent without awaiting anything, so this command goes out after it. An
    // await in between would let the target run unprepared.
    session.post("Runtime.runIfWaitingForDebugger");
  });
  return parent.send("Target.setAutoAttach", {
    autoAttach: true,
    waitForDebuggerOnStart: true,
    flatten: true,
  });
}
