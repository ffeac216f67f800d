// Holds the page's script back until the boot theme is on the screen. Coming from the cache, the script
// would otherwise run before the first frame and keep the window blank meanwhile.

/** A hidden window draws no frame. */
const FRAME_TIMEOUT_MS = 100;

const firstFrame = new Promise<void>((resolve) => {
  if (performance.getEntriesByType("paint").length > 0) return resolve();
  requestAnimationFrame(() => setTimeout(resolve));
  setTimeout(resolve, FRAME_TIMEOUT_MS);
});

void firstFrame.then(() => import("./main"));
