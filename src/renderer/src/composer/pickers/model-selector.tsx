import { Popover } from "@base-ui/react/popover";
import { useEngineLabel } from "@renderer/engine/use-engine-label";
import { Button } from "@renderer/kit/button";
import { cx } from "@renderer/kit/class-names";
import { FaultGuard } from "@renderer/kit/fault-guard";
import { POSITIONER_PROPS } from "@renderer/kit/popover";
import { useEscape } from "@renderer/kit/use-escape";
import { useFirstFocus } from "@renderer/kit/use-first-focus";
import { activeShortcuts } from "@renderer/shortcuts/active-shortcuts";
import type { AppState } from "@renderer/store/app-state";
import { useAppStore } from "@renderer/store/app-store";
import { formatShortcut } from "@shared/shortcuts/shortcut-binding";
import { ChevronDown, Cpu } from "lucide-react";
import { useTranslation } from "react-i18next";
import { modelName } from "./model-list";
import { ModelPanel } from "./model-panel";
import styles from "./pickers.module.css";

const setOpen = (modelPickerOpen: boolean) => useAppStore.setState({ modelPickerOpen });
const returnToComposer = () => useAppStore.setState({ modelPickerOpen: false, composerFocusRequested: true });

function modelInForce({ sessionState, settings }: AppState): string | undefined {
  if (sessionState?.model) return modelName(sessionState.model);
  if (!settings?.defaultModel) return undefined;
  return [settings.defaultProvider, settings.defaultModel].filter(Boolean).join("/");
}

function useHint(): string {
  const { t } = useTranslation();
  const agent = useEngineLabel();
  const binding = useAppStore((state) => activeShortcuts(state).modelSelector);
  if (!binding) return t("models.selector.selectModelCycleHint", { agent });
  const shortcut = formatShortcut(binding, oruDesktop.system.platform);
  return t("models.selector.selectModelWithShortcut", { agent, shortcut });
}

/** Unlike the kit's popover, it hands the focus to the composer instead of back to its button. */
export function ModelSelector({ compact, className }: { compact?: boolean; className?: string }) {
  const { t } = useTranslation();
  const open = useAppStore((state) => state.modelPickerOpen);
  const name = t("models.selector.selectModel");
  const label = useAppStore(modelInForce) ?? name;
  const tooltip = t("models.selector.currentModelTitle", { model: label, hint: useHint() });
  useEscape(returnToComposer, open);

  const trigger = (
    <Button
      variant="bare"
      size="short"
      icon={Cpu}
      className={cx("min-w-0 shrink", compact && "max-w-52", className)}
      aria-label={name}
      aria-description={label === name ? undefined : label}
      data-tooltip={tooltip}
    >
      <span className="cut">{label}</span>
      <ChevronDown className={cx("icon tiny", styles.pickerChevron)} />
    </Button>
  );
  return (
    <Popover.Root open={open} onOpenChange={setOpen}>
      <Popover.Trigger render={trigger} />
      <Popover.Portal>
        <Popover.Positioner side="top" align="end" {...POSITIONER_PROPS}>
          <Popover.Popup
            className={cx("popover", styles.modelPanel)}
            aria-label={name}
            finalFocus={false}
            {...useFirstFocus()}
          >
            <FaultGuard shape="line">
              <ModelPanel onChosen={returnToComposer} />
            </FaultGuard>
          </Popover.Popup>
        </Popover.Positioner>
      </Popover.Portal>
    </Popover.Root>
  );
}
