import { Button } from "@renderer/kit/button";
import { Menu, MenuGroup, MenuItem } from "@renderer/kit/menu";
import { useAppStore } from "@renderer/store/app-store";
import { ChevronDown, Zap } from "lucide-react";
import { useTranslation } from "react-i18next";
import { ASSUMED_THINKING_LEVEL, thinkingLevels } from "./thinking-levels";
import "./pickers.css";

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
      <span className="when-wide">{current}</span>
      <ChevronDown className="icon tiny picker-chevron when-wide" />
    </Button>
  );
  return (
    <Menu trigger={trigger} side="top" align="end" className="min-w-36">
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
