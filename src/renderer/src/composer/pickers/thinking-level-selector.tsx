import { Button } from "@renderer/kit/button";
import { cx } from "@renderer/kit/class-names";
import { Menu, MenuGroup, MenuItem } from "@renderer/kit/menu";
import { useAppStore } from "@renderer/store/app-store";
import { ChevronDown, Zap } from "lucide-react";
import { useTranslation } from "react-i18next";
import composerStyles from "../composer.module.css";
import styles from "./pickers.module.css";
import { ASSUMED_THINKING_LEVEL, thinkingLevels } from "./thinking-levels";

export function ThinkingLevelSelector({ className }: { className?: string }) {
  const { t } = useTranslation();
  const running = useAppStore((state) => state.oruStatus === "running");
  const model = useAppStore((state) => state.sessionState?.model);
  const current = useAppStore((state) => state.sessionState?.thinkingLevel ?? ASSUMED_THINKING_LEVEL);
  const setThinkingLevel = useAppStore((state) => state.setThinkingLevel);
  if (!running) return null;

  const label = t("thinking.effortWithLevel", { level: current });
  const trigger = (
    <Button
      variant="bare"
      size="short"
      icon={Zap}
      className={className}
      aria-label={label}
      data-tooltip={label}
    >
      <span className={composerStyles.whenWide}>{current}</span>
      <ChevronDown className={cx("icon tiny", styles.pickerChevron, composerStyles.whenWide)} />
    </Button>
  );
  return (
    <Menu trigger={trigger} side="top" align="end" className="min-w-36" ignoresLetters>
      <MenuGroup heading={t("thinking.effort")}>
        {thinkingLevels(model).map((level) => (
          <MenuItem
            key={level}
            label={level}
            checked={level === current}
            onSelect={() => setThinkingLevel(level)}
          />
        ))}
      </MenuGroup>
    </Menu>
  );
}
