/*
 * Assembles the sidebar: brand and application menu on top, then the workspace switch, navigation
 * and conversations, with search and settings at the foot. The shown workspace, its model and the
 * hub's place are read here once and passed down, so the parts agree on what they show. The same
 * content serves as a side column or, when modal, as a dialog over the page.
 */
import { openAppView, openWorkspaceSection } from "@renderer/content/guarded-navigation";
import { useShownWorkspace } from "@renderer/content/shown-workspace";
import { IconButton } from "@renderer/kit/icon-button";
import { BoatMark } from "@renderer/kit/marks";
import { Row } from "@renderer/kit/row";
import { useZolModel } from "@renderer/records/use-zol-read";
import { shownFixedKey } from "@renderer/shortcuts/fixed-keys";
import { useAppStore } from "@renderer/store/app-store";
import { ORU_DESKTOP_PRODUCT_NAME } from "@shared/app/product-name";
import type { WorkspaceRecord } from "@shared/workspaces/workspace";
import { MessageCircle, PanelLeft, Search, Settings } from "lucide-react";
import { useTranslation } from "react-i18next";
import { ApplicationMenu } from "../application-menu";
import { ConversationList } from "./conversation-list";
import { PrimaryNavigation } from "./primary-navigation";
import { SwitchButton } from "./switch-button";
import { useCurrentPlace } from "./use-current-place";
import { useModalSidebar } from "./use-modal-sidebar";
import styles from "./workspace-sidebar.module.css";

/**
 * Other code relies on both: the Tab handling finds dialogs by role, and the home request box
 * leaves the focus alone while an element with aria-modal is in the document.
 */
const MODAL_PROPS = { role: "dialog", "aria-modal": true };

/**
 * The brand row is drawn even before the workspaces are loaded. It holds the hide button with
 * data-autofocus, which useModalSidebar focuses one frame after the sidebar turns modal, so that
 * button must not move into the part that waits.
 */
export function WorkspaceSidebar({
  modal = false,
  onRenameWorkspace,
}: {
  /** It covers the content. */
  modal?: boolean;
  onRenameWorkspace(workspace: WorkspaceRecord): void;
}) {
  const { t } = useTranslation();
  const workspace = useShownWorkspace();
  // Before that, everything here would lead to the personal space.
  const isKnown = useAppStore((state) => state.workspacesLoaded);
  const { value: model } = useZolModel(workspace.id);
  const view = useAppStore((state) => state.currentView);
  // The place remembers the hub's section even while another view is open, hence the inHub check
  // for the settings row below. That row is current for the settings view as well as for the hub's
  // settings section.
  const place = useCurrentPlace();
  const ref = useModalSidebar(modal);
  // Taken from getState because these are actions, not values to draw, so no subscription is
  // needed.
  const { toggleSidebar, setWorkspaceSearch } = useAppStore.getState();
  // A change of modal changes the element type, so React mounts everything inside anew, and local
  // state such as an open switcher is lost. The effects of useModalSidebar run after that, when
  // the ref already points to the new element.
  const Region = modal ? "div" : "aside";

  return (
    <Region
      ref={ref}
      className={styles.sidebar}
      data-sidebar
      aria-label={t("workspaceHub.workspaceNavigation")}
      {...(modal && MODAL_PROPS)}
    >
      <div className={styles.sidebarBrand}>
        <BoatMark />
        <span className="strong cut">{ORU_DESKTOP_PRODUCT_NAME}</span>
        <ApplicationMenu />
        <IconButton
          icon={PanelLeft}
          size="short"
          label={t("common.hideSidebar")}
          onClick={toggleSidebar}
          data-autofocus
        />
      </div>
      {isKnown && (
        <>
          <SwitchButton workspace={workspace} model={model} onRename={onRenameWorkspace} />
          <div className="scroll">
            <PrimaryNavigation workspace={workspace} model={model} place={place} />
            <Row
              icon={MessageCircle}
              label={t("commsView.title")}
              current={view === "comms"}
              onClick={() => openAppView("comms")}
            />
            <ConversationList workspace={workspace} />
          </div>
          <div className={styles.sidebarFoot}>
            <Row icon={Search} label={t("calm.search")} onClick={() => setWorkspaceSearch(true)}>
              <kbd>{t("workspaceHub.searchShortcut", { shortcut: shownFixedKey("search") })}</kbd>
            </Row>
            <Row
              icon={Settings}
              label={t("common.settings")}
              current={view === "settings" || (place.inHub && place.section === "settings")}
              onClick={() => openWorkspaceSection(workspace.id, workspace.name, "settings")}
            />
          </div>
        </>
      )}
    </Region>
  );
}
