import { createEmitter } from "@shared/util/emitter";
import type { Vetoable } from "../app-types";
import { isVetoed } from "./veto";

interface QuitSteps {
  /** False when a window refused to close. */
  closeWindows(): Promise<boolean>;
  exit(): void;
}

export function createQuitSequence({ closeWindows, exit }: QuitSteps) {
  const beforeQuit = createEmitter<[Vetoable]>();
  const willQuit = createEmitter<[Vetoable]>();
  let isUnderWay = false;

  async function run() {
    if (isUnderWay) return;
    isUnderWay = true;
    let isEnding = false;
    try {
      isEnding = !isVetoed(beforeQuit) && (await closeWindows()) && !isVetoed(willQuit);
    } finally {
      isUnderWay = isEnding;
    }
    if (isEnding) exit();
  }

  return {
    quit: () => void run(),
    isUnderWay: () => isUnderWay,
    onBeforeQuit: beforeQuit.on,
    onWillQuit: willQuit.on,
  };
}
