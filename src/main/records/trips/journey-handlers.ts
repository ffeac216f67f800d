import type { IpcContext } from "@main/ipc/context";
import { getGuiDataPath } from "@main/storage/app-data-paths";
import { IS_PACKAGED } from "@main/util/installation";
import { createJourneyService } from "./journey-service";
import { insist, type JourneyServices } from "./journey-source";

/** Only for those who work on the application, and only when they ask for it. */
export const journeyAtlasEnabled = (packaged: boolean, override: string | undefined): boolean =>
  !packaged && override === "true";

export function registerJourneyHandlers({ handle }: IpcContext, services: JourneyServices): void {
  const journeys = createJourneyService(services, getGuiDataPath("journey-bindings"));

  /** The switch counts as it is at the call. */
  const enabled =
    <Args extends unknown[], Reply>(action: (...args: Args) => Promise<Reply>) =>
    async (...args: Args) => {
      const isEnabled = journeyAtlasEnabled(IS_PACKAGED, process.env.ORU_JOURNEY_ATLAS_ENABLED);
      insist(isEnabled, "Journey Atlas is unavailable.");
      return action(...args);
    };

  handle("journey:binding", enabled(journeys.binding));
  handle("journey:bind", enabled(journeys.bind));
  handle("journey:read", enabled(journeys.read));
}
