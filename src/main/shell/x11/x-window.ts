/** What a browser can't do to its own window: take it off the screen, and put it in front of others. */
import { setTimeout as delay } from "node:timers/promises";
import { connectX11, type XConnection } from "./connection";

const UNMAP_NOTIFY = 18;
const CLIENT_MESSAGE = 33;
const TO_WINDOW_MANAGER = 0x180000;
/** Asked as by a pager, a window manager does not take the request for focus stealing. */
const SOURCE_PAGER = 2;
const WITHDRAWAL_CHECKS = 200;
const WITHDRAWAL_CHECK_MS = 10;

export interface XWindow {
  readonly id: number;
  hide(): Promise<void>;
  show(): Promise<void>;
}

function xWindow(x: XConnection, id: number): XWindow {
  let stateBeforeHiding: number[] | undefined;

  function tellWindowManager(type: number, fields: number[]) {
    const event = Buffer.alloc(32);
    event.set([type, type === CLIENT_MESSAGE ? 32 : 0]);
    for (const [index, field] of fields.entries()) event.writeUInt32LE(field, 4 + index * 4);
    return x.request("SendEvent", x.root, 0, TO_WINDOW_MANAGER, event);
  }

  async function setState(atoms: number[]) {
    await x.request("ChangeProperty", 0, id, await x.atom("_NET_WM_STATE"), await x.atom("ATOM"), 32, atoms);
  }

  /** Letting go of a window, the window manager erases its state; one written before that would be lost. */
  async function untilWithdrawn() {
    for (let check = 0; check < WITHDRAWAL_CHECKS; check++) {
      const [managedState] = await x.numbers(id, "WM_STATE");
      if (!managedState) return;
      await delay(WITHDRAWAL_CHECK_MS);
    }
  }

  return {
    id,
    async hide() {
      const hidden = await x.atom("_NET_WM_STATE_HIDDEN");
      stateBeforeHiding ??= (await x.numbers(id, "_NET_WM_STATE")).filter((atom) => atom !== hidden);
      await x.request("UnmapWindow", id);
      await tellWindowManager(UNMAP_NOTIFY, [x.root, id]);
      await untilWithdrawn();
      // Only from this does the browser learn that nobody sees the page.
      await setState([...stateBeforeHiding, hidden]);
    },
    async show() {
      if (stateBeforeHiding) await setState(stateBeforeHiding);
      stateBeforeHiding = undefined;
      await x.request("MapWindow", id);
      await tellWindowManager(CLIENT_MESSAGE, [id, await x.atom("_NET_ACTIVE_WINDOW"), SOURCE_PAGER]);
    },
  };
}

/** The oldest window of a process among those that the window manager knows. */
export async function findXWindow(pid: number | undefined): Promise<XWindow | undefined> {
  const x = await connectX11();
  if (!x || pid === undefined) return undefined;
  const windows = await x.numbers(x.root, "_NET_CLIENT_LIST");
  const owners = await Promise.all(windows.map((window) => x.numbers(window, "_NET_WM_PID")));
  const id = windows.find((_, index) => owners[index]?.[0] === pid);
  return id === undefined ? undefined : xWindow(x, id);
}
