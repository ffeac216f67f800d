/*
 * Holds the scrolling part of the hub: the settings, or a page with a notice about a failed read
 * above the waiting text, the landing or the pane with the model. The element that scrolls is kept
 * in state and given to useContentVisit with the target, which restores the position of a visit.
 * Contexts pass the read error and the way the visit began down to ModelPane.
 */
import { openConnectionSettings } from "@renderer/content/guarded-navigation";
import { DrawsClosedContext } from "@renderer/kit/disclosure";
import { FaultGuard } from "@renderer/kit/fault-guard";
import { Notice } from "@renderer/kit/notice";
import { onDemand } from "@renderer/kit/on-demand";
import { Page } from "@renderer/kit/page";
import { Waiting } from "@renderer/kit/waiting";
import type { ContentNavigationTarget } from "@renderer/navigation/navigation-target";
import { ShownErrorContext } from "@renderer/records/shown-error";
import type { LiveRead } from "@renderer/util/use-live-read";
import type { ZolModel } from "@shared/records/zol-model";
import { useMemo, useState } from "react";
import { useTranslation } from "react-i18next";
import type { HubPane, HubProps } from "./hub-pane";
import { LocalLanding } from "./local-landing";
import { ModelPane } from "./model-pane";
import { leadsToPlace, useContentVisit } from "./use-content-visit";

const ReadFailure = onDemand(async () => (await import("./read-failure")).ReadFailure, "line");
const Settings = onDemand(
  async () => (await import("@renderer/configuration/workspace-settings")).WorkspaceSettings,
);

/** With these failures there are records, which only can't be reached now. */
const WITH_RECORDS = ["offline", "sign-in-again"];

interface ScrolledPaneProps extends HubProps {
  /**
   * WorkspaceView renders the content kind with a component of its own, so it can't arrive here.
   */
  pane: Exclude<HubPane, { kind: "content" }>;
  read: LiveRead<ZolModel>;
  /**
   * Null for the configuration view, which keeps anything done there from being remembered for a
   * visit.
   */
  target: ContentNavigationTarget | null;
  /** Where a record's page adds its steps. */
  crumbs: HTMLElement | null;
  /** Asks the service again. */
  retry(): void;
}

/** All that the hub scrolls, and puts back to where the user left it. */
export function ScrolledPane({ pane, read, target, crumbs, retry, ...hub }: ScrolledPaneProps) {
  const { t } = useTranslation();
  // State rather than a ref: when the box is mounted, or swapped between the settings and the
  // page, a new render has to run the effect in useContentVisit with the new element.
  const [box, setBox] = useState<HTMLElement | null>(null);
  useContentVisit(box, target);
  // Fixed when the target changes, as leadsToPlace reads the visit memory of that moment. A visit
  // that began at its top answers `false`, but would answer `true` on a later render, once
  // something is remembered under its nonce.
  const isLed = useMemo(() => leadsToPlace(target), [target]);
  const { value: model } = read;

  // Settings need no model and come without the failure notice, as they are given the whole read.
  if (pane.kind === "settings")
    return (
      <div ref={setBox} className="flex min-h-0 flex-1 flex-col">
        <Settings workspaceId={hub.workspaceId} name={hub.name} state={read} visit={target} />
      </div>
    );
  // An error and a model can be there together, and then the notice stands above the records. With
  // no model, "offline" shows the notice and a landing that doesn't offer to connect, whereas
  // "disconnected" shows no notice and does offer it, except in the personal workspace.
  return (
    <Page ref={setBox}>
      {/* Not having a record service is no failure. */}
      {read.error && read.error !== "disconnected" && (
        <ReadFailure
          error={read.error}
          connect={() => void openConnectionSettings(hub.workspaceId, hub.name)}
          retry={retry}
        />
      )}
      {pane.kind === "loading" && <Waiting>{t("workspaceHub.loading")}</Waiting>}
      {pane.kind === "landing" && (
        <LocalLanding
          {...hub}
          work={target?.section === "work"}
          offline={WITH_RECORDS.includes(read.error ?? "")}
        />
      )}
      {pane.kind !== "loading" && pane.kind !== "landing" && model && (
        <>
          {model.blueprint?.status === "incompatible" && (
            <Notice variant="bad" className="mb-6">
              {t("blueprint.schemaRequired")}
            </Notice>
          )}
          <FaultGuard resetKey={target}>
            <ShownErrorContext value={read.error}>
              <DrawsClosedContext value={isLed}>
                <ModelPane {...hub} pane={pane} model={model} target={target} crumbs={crumbs} />
              </DrawsClosedContext>
            </ShownErrorContext>
          </FaultGuard>
        </>
      )}
    </Page>
  );
}
