import { isInDialog } from "@renderer/kit/dialog-focus";
import { use, useRef, useState } from "react";
import { type Creation, CreationDialogContext, useOpenCreation } from "./open-creation";

/** Opens the creation dialog from `place`: above the window or, where that is a dialog already, inside it. */
export function useCreationDialog() {
  const Dialog = use(CreationDialogContext);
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
    nested: nested && Dialog && <Dialog creation={nested} onClose={() => setNested(null)} />,
  };
}
