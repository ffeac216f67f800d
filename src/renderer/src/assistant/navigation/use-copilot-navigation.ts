import { useCopilotStore } from "@renderer/content/copilot-store";
import { useAppStore } from "@renderer/store/app-store";
import type {
  NavigationAssessment,
  NavigationChoice,
  NavigationDecision,
  NavigationOutcome,
  NavigationStatus,
} from "@shared/assistant/copilot-navigation";
import { useCallback, useEffect, useRef, useState } from "react";
import { apply } from "./apply";
import { NavigationController } from "./navigation-controller";
import { currentPlace, currentWorkspaceId, navigationContext, onPlaceChange } from "./place";

const createController = () =>
  new NavigationController({
    api: window.oruDesktop.copilotNavigation,
    context: navigationContext,
    current: currentPlace,
    guard: () => useAppStore.getState().confirmDiscardEditorChanges(),
    apply,
  });

/** Takes the user where a text asks to go. Closing the panel withdraws what is under way. */
export function useCopilotNavigation(open: boolean) {
  const [controller] = useState(createController);
  const [status, setStatus] = useState<NavigationStatus | null>(null);
  const [assessment, setAssessment] = useState<NavigationAssessment | null>(null);
  const [choices, setChoices] = useState<NavigationChoice[]>([]);
  const requestId = useRef<string | null>(null);

  const forget = useCallback(() => {
    requestId.current = null;
    setChoices([]);
  }, []);

  const cancel = useCallback(() => {
    controller.cancel();
    forget();
  }, [controller, forget]);

  useEffect(() => {
    const { status, onAssessment } = window.oruDesktop.copilotNavigation;
    // Without an answer it stays unknown.
    status().then(setStatus, () => {});
    const undoAssessment = onAssessment((heard) => {
      if (heard.requestId === requestId.current) setAssessment(heard);
    });
    const undoPlace = onPlaceChange(() => {
      if (controller.contextChanged()) forget();
    });
    return () => {
      undoAssessment();
      undoPlace();
      controller.cancel();
    };
  }, [controller, forget]);

  useEffect(() => {
    if (!open) cancel();
  }, [open, cancel]);

  const choose = useCallback(
    (token: string): Promise<NavigationOutcome> => {
      setChoices([]);
      return controller.choose(token);
    },
    [controller],
  );

  /** How going there ended, or why nobody went anywhere; "clarify" when the user has to choose. */
  const navigate = useCallback(
    async (text: string): Promise<NavigationOutcome | Exclude<NavigationDecision["kind"], "ready">> => {
      const id = crypto.randomUUID();
      requestId.current = id;
      setChoices([]);
      setAssessment(null);
      const { sharing } = useCopilotStore.getState();
      const decision = await controller.resolve({
        requestId: id,
        text,
        workspaceId: currentWorkspaceId(),
        sharing,
      });
      if (requestId.current !== id) return "cancelled";
      // The service's answer may have come before the decision, which still says that it is awaited.
      setAssessment((heard) => (heard && heard.status !== "pending" ? heard : decision.assessment));
      if (decision.kind === "ready") return choose(decision.token);
      if (decision.kind === "clarify") setChoices(decision.candidates);
      return decision.kind;
    },
    [controller, choose],
  );

  return { status, assessment, choices, choose, cancel, navigate };
}
