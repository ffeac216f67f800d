/*
 * Registers system-wide keys by grabbing them on the X root window. An accelerator becomes a
 * keysym and then a keycode, plus a modifier mask; `grab` listens for that pair and hands back a
 * function that undoes it, which the map keeps under the accelerator's text. Registering and
 * releasing go through one queue, so each finds the map as the previous one left it.
 */
import { type Accelerator, parseAccelerator } from "@shared/shell/accelerator";
import type { Unsubscribe } from "@shared/util/emitter";
import { createSerialQueue } from "@shared/util/serial-queue";
import type { GlobalShortcuts } from "../desktop-types";
import { connectX11, type XConnection } from "./connection";

const MODIFIER_MASKS = { shiftKey: 1, ctrlKey: 4, altKey: 8, metaKey: 64 } as const;
const ALL_MODIFIERS = 1 | 4 | 8 | 64;
/** Caps Lock and Num Lock count as modifiers, so a key is grabbed in each of their states. */
const LOCK_STATES = [0, 2, 16, 18];
const KEYSYM_F1 = 0xffbe;

function keysymOf(key: string): number | undefined {
  if (key.length === 1) return key.toLowerCase().charCodeAt(0);
  // "F5" gives 0xffbe + 5 - 1 = 0xffc2; a longer name that is not an F key gives undefined, and
  // its registration then fails.
  return /^F\d+$/.test(key) ? KEYSYM_F1 + Number(key.slice(1)) - 1 : undefined;
}

async function keycodeOf(x: XConnection, key: string): Promise<number | undefined> {
  const keysym = keysymOf(key);
  const mapping = await x.request("GetKeyboardMapping", x.keycodes.first, x.keycodes.count);
  const index = mapping.findIndex((keysyms) => keysym !== undefined && keysyms.includes(keysym));
  // Rows start at the lowest keycode: with a first of 8, row 30 is keycode 38.
  return index < 0 ? undefined : x.keycodes.first + index;
}

function maskOf(accelerator: Accelerator): number {
  const names = Object.keys(MODIFIER_MASKS) as (keyof typeof MODIFIER_MASKS)[];
  return names.reduce((mask, name) => (accelerator[name] ? mask | MODIFIER_MASKS[name] : mask), 0);
}

async function grab(accelerator: Accelerator, onPress: () => void): Promise<Unsubscribe | undefined> {
  // Under Wayland a grab would succeed, and hear only the keys typed into other X11 windows.
  const x = process.env.WAYLAND_DISPLAY ? undefined : await connectX11();
  const keycode = x && (await keycodeOf(x, accelerator.key));
  if (!x || keycode === undefined) return undefined;
  const mask = maskOf(accelerator);

  let releasedAt: number | undefined;
  const stopListening = x.onEvent((event) => {
    if (event.keycode !== keycode) return;
    if (event.name === "KeyRelease") releasedAt = event.time;
    // A held key repeats as a release and a press of the same instant.
    const isPress = event.name === "KeyPress" && event.time !== releasedAt;
    // Masking with 77 drops locks and mouse buttons: Ctrl+Shift with Num Lock is 21, and 21 & 77
    // is 5. The match is exact because shortcuts on the same key hear the same events.
    if (isPress && (event.buttons & ALL_MODIFIERS) === mask) onPress();
  });
  const release = () => {
    stopListening();
    void Promise.allSettled(
      LOCK_STATES.map((locks) => x.request("UngrabKey", x.root, keycode, mask | locks)),
    );
  };

  const grabs = LOCK_STATES.map((locks) => x.request("GrabKey", x.root, 0, mask | locks, keycode, 1, 1));
  // Waits for all four answers, since a single refusal fails the shortcut and the states already
  // grabbed must be given back.
  if ((await Promise.allSettled(grabs)).every(({ status }) => status === "fulfilled")) return release;
  release();
  return undefined;
}

/** System-wide keys exist for a plain program only under X11. */
export function createGlobalShortcuts(): GlobalShortcuts {
  const releases = new Map<string, Unsubscribe>();
  const inTurn = createSerialQueue();

  function release(accelerator: string) {
    releases.get(accelerator)?.();
    releases.delete(accelerator);
  }

  return {
    register: (accelerator, onPress) =>
      inTurn(async () => {
        // Frees the old grab first, so registering again replaces the callback; if the new grab
        // fails, nothing stays registered.
        release(accelerator);
        const undo = await grab(parseAccelerator(accelerator, process.platform), onPress).catch(
          () => undefined,
        );
        if (undo) releases.set(accelerator, undo);
        return undo !== undefined;
      }),
    unregister: (accelerator) => void inTurn(() => release(accelerator)),
    unregisterAll: () => void inTurn(() => [...releases.keys()].forEach(release)),
  };
}
