import type { Emitter } from "@shared/util/emitter";
import type { Vetoable } from "../app-types";

/** Tells every listener, also after one has objected. */
export function isVetoed(emitter: Emitter<[Vetoable]>): boolean {
  let vetoed = false;
  emitter.emit({
    preventDefault() {
      vetoed = true;
    },
  });
  return vetoed;
}
