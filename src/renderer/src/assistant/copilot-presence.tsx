import { assistantOpener, useCopilotStore } from "@renderer/content/copilot-store";
import { cx } from "@renderer/kit/class-names";
import { onDemand } from "@renderer/kit/on-demand";
import { useAppStore } from "@renderer/store/app-store";
import { AGENT_LABEL } from "@shared/permissions/permission-gate";
import { useState } from "react";
import { useTranslation } from "react-i18next";
import styles from "./copilot-presence.module.css";
import picture from "./sefa.png";
import { useLiveSnapshot } from "./use-live-snapshot";

const CopilotPanel = onDemand(async () => (await import("./panel/copilot-panel")).CopilotPanel);

/** Sefa, wherever the user is: a button in the corner, or the panel beside the page. In a `compact` window it is modal. */
export function CopilotPresence({ compact }: { compact: boolean }) {
  const { t } = useTranslation();
  const { open, setOpen } = useCopilotStore();
  useLiveSnapshot();
  // From then on it stays alive: a reply goes on while the panel is closed, and typed text survives.
  const [used, setUsed] = useState(open);
  if (open && !used) setUsed(true);

  return (
    <>
      {!open && <CopilotLauncher />}
      {used && (
        <aside
          className={cx(styles.panel, compact && styles.compact)}
          hidden={!open}
          {...(compact && { role: "dialog", "aria-modal": true })}
          aria-label={t("sefa.panel", { name: AGENT_LABEL })}
        >
          <CopilotPanel compact={compact} onClose={() => setOpen(false)} />
        </aside>
      )}
    </>
  );
}

/** Within a workspace, a button in the header has the words. The settings are a workspace's too. */
export const useSmallLauncher = () =>
  useAppStore(({ currentView }) => currentView === "project" || currentView === "settings");

function CopilotLauncher() {
  const { t } = useTranslation();
  const name = AGENT_LABEL;
  const thinking = useCopilotStore(({ snapshot }) => snapshot?.busy);
  const small = useSmallLauncher();
  const label = t("sefa.open", { name });
  return (
    <button
      type="button"
      className={cx(styles.launcher, small && styles.small)}
      aria-label={label}
      data-tooltip={label}
      data-assistant-launcher
      {...assistantOpener}
    >
      <img src={picture} alt="" />
      {!small && <span className="small">{thinking ? t("sefa.thinking") : t("sefa.ask", { name })}</span>}
    </button>
  );
}
