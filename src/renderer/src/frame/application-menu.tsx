import { IconButton } from "@renderer/kit/icon-button";
import { Menu, MenuGroup, MenuItem } from "@renderer/kit/menu";
import { applicationMenu, type MenuEntry, type MenuSection } from "@shared/app/application-menu";
import { chordOfItem, isWindowRole } from "@shared/shell/menu-roles";
import { MENU_CHOICE_EVENT } from "@shared/shell/page-boot";
import { Ellipsis } from "lucide-react";
import { useTranslation } from "react-i18next";

/** Editing and page zoom are missing: only the browser's own keys can do them. */
function choosableEntries({ entries }: MenuSection): MenuEntry[] {
  return entries
    .filter((entry) => entry !== "separator")
    .filter((entry) => !("role" in entry) || isWindowRole(entry.role));
}

function choose({ label }: MenuEntry): void {
  window.dispatchEvent(new CustomEvent(MENU_CHOICE_EVENT, { detail: label }));
}

/** The window has no menu bar; this stands in for it. The host carries out whatever is chosen. */
export function ApplicationMenu() {
  const { t } = useTranslation();
  const { platform } = oruDesktop.system;
  const sections = applicationMenu(platform).filter((section) => choosableEntries(section).length > 0);

  return (
    <Menu
      trigger={<IconButton icon={Ellipsis} size="short" label={t("menu.application")} />}
      className="min-w-68"
    >
      {sections.map((section) => (
        <MenuGroup key={section.label} heading={t(section.label)}>
          {choosableEntries(section).map((entry) => (
            <MenuItem
              key={entry.label}
              label={t(entry.label)}
              shortcut={chordOfItem(entry, platform)?.replace("Meta", "Cmd")}
              onSelect={() => choose(entry)}
            />
          ))}
        </MenuGroup>
      ))}
    </Menu>
  );
}
