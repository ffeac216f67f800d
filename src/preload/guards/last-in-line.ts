/**
 * Calls `fallback` for each event that the page left alone, after all of the page's own listeners:
 * `defaultPrevented` means "taken" to them, so a guard must not set it earlier.
 */
export function whenUnhandled<Type extends keyof WindowEventMap>(
  type: Type,
  fallback: (event: WindowEventMap[Type]) => void,
): void {
  const last = (event: WindowEventMap[Type]) => {
    if (!event.defaultPrevented) fallback(event);
  };

  function queueUp(event: WindowEventMap[Type]) {
    removeEventListener(type, last);
    addEventListener(type, last);
    // A stopped event never comes back to the window. The microtask runs as the stopping listener returns.
    for (const method of ["stopPropagation", "stopImmediatePropagation"] as const) {
      const stop = event[method].bind(event);
      event[method] = () => {
        stop();
        if (event.isTrusted) queueMicrotask(() => last(event));
      };
    }
  }

  addEventListener(type, queueUp, true);
}
