/*
 * Creates a workspace's plan and ties it to the life of the component. Its effects load the plan
 * when the view comes into sight, follow the date and requested weeks, and report unsaved edits to
 * the caller and the app store. Loading and renewing are skipped while there are such edits.
 */
import { localToday } from "@morlex/planning";
import { useAppStore } from "@renderer/store/app-store";
import { onReturn } from "@renderer/util/on-return";
import { onDiscarded } from "@renderer/util/open-forms";
import { useToday } from "@renderer/util/use-today";
import { useEffect, useState } from "react";
import { useStore } from "zustand";
import { useShallow } from "zustand/react/shallow";
import { createGroceryPlan, isDirty, shownPlan } from "./grocery-plan";
import { useGroceryNavigation } from "./use-grocery-navigation";

/** The plan of a workspace for as long as it is shown, read anew whenever the user comes back to the view or the window. */
export function useGroceryPlan(workspaceId: string, onDirty: (dirty: boolean) => void) {
  const target = useGroceryNavigation((navigation) => navigation.target);
  const isInSight = useAppStore(({ currentView }) => currentView === "groceries");
  // Made once per mount. Another `workspaceId` needs a new mount, while a later target arrives
  // through `plan.follow`.
  const [plan] = useState(() => createGroceryPlan(workspaceId, target));
  const state = useStore(plan.store, useShallow(shownPlan));
  const dirty = isDirty(state);
  const isTyped = useStore(plan.store, ({ added }) => added.name.trim() !== "");
  const today = useToday(localToday);

  useEffect(() => plan.show(), [plan]);
  useEffect(() => {
    // Asks the store rather than `dirty`, which would make this effect load again after each save.
    if (isInSight && !isDirty(plan.store.getState())) void plan.load();
  }, [plan, isInSight]);
  useEffect(() => {
    if (isInSight) return onReturn(() => !isDirty(plan.store.getState()) && void plan.renew());
  }, [plan, isInSight]);

  useEffect(() => plan.keepUp(today), [plan, today]);
  useEffect(() => onDiscarded((what) => what === "groceries" && plan.discardAll()), [plan]);

  // Asked again once the draft is discarded.
  useEffect(() => plan.follow(target), [plan, target, dirty]);

  useEffect(() => {
    const report = (unsaved: boolean) => {
      onDirty(unsaved);
      // The host asks before the window closes.
      useAppStore.setState({ groceryDraftDirty: unsaved });
    };
    report(dirty);
    // Runs before each new report and on unmount, so no flag outlives the draft it was about.
    return () => report(false);
  }, [dirty, onDirty]);

  useEffect(() => {
    useAppStore.setState({ groceryTyped: isTyped });
    return () => useAppStore.setState({ groceryTyped: false });
  }, [isTyped]);

  return { plan, state };
}
