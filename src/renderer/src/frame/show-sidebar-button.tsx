/*
 * Offers the way back to a hidden sidebar. The data attribute is what the modal sidebar's focus
 * handling looks for when it closes, so it must stay on this button; the caller's look is spread
 * last.
 */
import { IconButton, type IconButtonProps } from "@renderer/kit/icon-button";
import { useAppStore } from "@renderer/store/app-store";
import { PanelLeft } from "lucide-react";
import { useTranslation } from "react-i18next";

/** Draws nothing while the sidebar is in sight. */
export function ShowSidebarButton(look: Pick<IconButtonProps, "size" | "className">) {
  const { t } = useTranslation();
  const sidebarOpen = useAppStore((state) => state.sidebarOpen);
  const toggleSidebar = useAppStore((state) => state.toggleSidebar);
  if (sidebarOpen) return null;
  return (
    <IconButton
      icon={PanelLeft}
      label={t("common.showSidebar")}
      onClick={toggleSidebar}
      data-show-workspace-sidebar
      {...look}
    />
  );
}
