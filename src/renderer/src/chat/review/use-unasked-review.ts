import { useAppStore } from "@renderer/store/app-store";
import { useLayoutEffect } from "react";

/** Until the user has opened or closed the review rail, it stands wherever it takes no room from anything. */
export function useUnaskedReview(hasRoom: boolean): void {
  const chosen = useAppStore((state) => state.reviewChosen);
  useLayoutEffect(() => {
    if (!chosen) useAppStore.setState({ reviewOpen: hasRoom });
  }, [chosen, hasRoom]);
}
