import type { Vetoable } from "../app-types";

/** `announce` tells every listener, also after one has objected. */
export function isVetoed(announce: (step: Vetoable) => void): boolean {
  let vetoed = false;
  announce({
    preventDefault() {
      vetoed = true;
    },
  });
  return vetoed;
}
