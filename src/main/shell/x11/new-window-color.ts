import { connectX11 } from "./connection";

const SUBSTRUCTURE_NOTIFY = 0x80000;
const PROPERTY_CHANGE = 0x400000;

/** Gives the windows that our process creates, until `done` settles, a background before they are first shown. */
export async function paintNewWindows(
  isOurs: (pid: number | undefined) => boolean,
  pixel: number,
  done: Promise<unknown>,
): Promise<void> {
  const x = await connectX11();
  if (!x) return;
  const watched = new Set([x.root]);
  const watch = (window: number, eventMask: number) =>
    x.request("ChangeWindowAttributes", window, { eventMask });

  // A window says whose it is only a moment after it was created.
  const paintIfOurs = async (window: number, isNew: boolean) => {
    watched.add(window);
    if (isNew) await watch(window, PROPERTY_CHANGE);
    const [owner] = await x.numbers(window, "_NET_WM_PID");
    if (isOurs(owner)) await x.request("ChangeWindowAttributes", window, { backgroundPixel: pixel });
  };
  const stopListening = x.onEvent(({ name, wid }) => {
    if (name === "CreateNotify" || name === "PropertyNotify")
      paintIfOurs(wid, name === "CreateNotify").catch(() => {});
  });

  await Promise.allSettled([watch(x.root, SUBSTRUCTURE_NOTIFY), done]);
  stopListening();
  await Promise.allSettled([...watched].map((window) => watch(window, 0)));
}
