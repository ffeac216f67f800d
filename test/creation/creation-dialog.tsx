import { closeCreation, useOpenCreation } from "@renderer/creation/open-creation";
import { OpenCreationDialog } from "@renderer/creation/open-creation-dialog";

/** The dialog that a view has opened, as the window draws it beside the views. */
export function CreationDialog() {
  const { creation } = useOpenCreation();
  return creation && <OpenCreationDialog creation={creation} onClose={closeCreation} />;
}
