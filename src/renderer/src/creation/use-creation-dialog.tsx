import { isInDialog } from "@renderer/kit/dialog-focus";
import { dialogOnDemand } from "@renderer/kit/on-demand";
import { useRef, useState } from "react";
import { type Creation, useOpenCreation } from "./open-creation";

export const OpenCreationDialog = dialogOnDemand(
  async () => (await import("./open-creation-dialog")).OpenCreationDialog,
);

/** Opens the creation dialog from `place`: above the window or, where that is a dialog already, inside it. */
export function useCreationDialog() {
  const place = useRef<HTMLDivElement>(null);
  const [nested, setNested] = useState<Creation | null>(null);
  const { creation: above } = useOpenCreation();
  return {
    place,
    /** Another one whenever a dialog opens or closes. */
    opened: nested ?? above,
    open(creation: Creation) {
      if (isInDialog(place.current)) setNested(creation);
      else useOpenCreation.setState({ creation });
    },
    /** To be drawn beside `place`. */
    nested: nested && <OpenCreationDialog creation={nested} onClose={() => setNested(null)} />,
  };
}
