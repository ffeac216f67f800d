/*
 * Takes a quit past the before-quit listeners, the closing of the windows and the will-quit
 * listeners, in that order, and exits only when none of them objects. One flag keeps a second
 * request from starting another run meanwhile.
 */
import { createEmitter } from "@shared/util/emitter";
import type { QuitRequest, Vetoable } from "../app-types";
import { isVetoed } from "./veto";

interface QuitSteps {
  /** False when a window refused to close. */
  closeWindows(): Promise<boolean>;
  exit(): void;
}

export function createQuitSequence({ closeWindows, exit }: QuitSteps) {
  const beforeQuit = createEmitter<[QuitRequest]>();
  const willQuit = createEmitter<[Vetoable]>();
  let isUnderWay = false;

  async function run(bySignal: boolean) {
    if (isUnderWay) return;
    isUnderWay = true;
    let isEnding = false;
    try {
      const isHeld = isVetoed((step) => beforeQuit.emit({ ...step, bySignal }));
      isEnding = !isHeld && (await closeWindows()) && !isVetoed(willQuit.emit);
    } finally {
      // Also reached after a veto or an error, so that a later quit can try again; once the end is
      // certain the flag stays set.
      isUnderWay = isEnding;
    }
    if (isEnding) exit();
  }

  return {
    quit: () => void run(false),
    quitBySignal: () => void run(true),
    isUnderWay: () => isUnderWay,
    onBeforeQuit: beforeQuit.on,
    onWillQuit: willQuit.on,
  };
}
