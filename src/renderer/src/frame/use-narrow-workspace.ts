import { useMediaQuery } from "@renderer/util/use-media-query";

/** On a window this narrow the sidebar lies over the main column instead of beside it. */
export function useNarrowWorkspace(): boolean {
  return useMediaQuery("(max-width: 700px)");
}
