/*
 * Edits the council settings: whether it is on, which agents take part, how they reach consensus
 * and how long they may take. The rows hold no copy of the configuration; they report a partial
 * change, and saveCouncil merges it into the whole object and saves that. Turning the council on
 * needs a confirmation first, turning it off doesn't. The other rows appear only while it is
 * enabled, and one error line below serves them all.
 */
import { useEngineLabel } from "@renderer/engine/use-engine-label";
import { Checkbox } from "@renderer/kit/checkbox";
import { Field } from "@renderer/kit/field";
import { isImeComposing } from "@renderer/kit/ime-composing";
import { Select } from "@renderer/kit/select";
import { SettingRow, SwitchRow } from "@renderer/kit/setting-row";
import { useAppStore } from "@renderer/store/app-store";
import { quietly } from "@renderer/store/quietly";
import { effectiveSetting } from "@renderer/store/settings/settings-slice";
import {
  CONSENSUS_MODES,
  COUNCIL_AGENT_IDS,
  type CouncilConfig,
  clampTimeoutSeconds,
  councilAgentLabel,
  MAX_TIMEOUT_SECONDS,
  MIN_TIMEOUT_SECONDS,
} from "@shared/council/council-config";
import type { DetectedAgent } from "@shared/council/types";
import { type FocusEvent, useEffect, useState } from "react";
import { useTranslation } from "react-i18next";
import { NotSaved } from "./save-bar";
import { useImmediateSetting } from "./use-setting";

/**
 * Spread both into the hint's text and into the number field, so that the range the user reads is
 * the one the input has.
 */
const TIMEOUT_RANGE = { min: MIN_TIMEOUT_SECONDS, max: MAX_TIMEOUT_SECONDS };

/** Every change here is saved at once; Save and Reset leave the council alone. */
export function CouncilSection() {
  const { t } = useTranslation();
  const engine = useEngineLabel();
  const [council, save, error] = useImmediateSetting("council");
  const [agents, setAgents] = useState<DetectedAgent[]>([]);
  // Detection runs once on mounting. Without a reply the list stays empty, which shows every agent
  // as not detected.
  useEffect(
    () => void quietly(oruDesktop.council.detect()).then((reply) => setAgents(reply?.agents ?? [])),
    [],
  );

  // The council is saved as one object, so the change is merged into the configuration read from
  // the store at this moment. The one from the render could be out of date and would undo a change
  // made since. Before the settings are loaded nothing is saved.
  function saveCouncil(change: Partial<CouncilConfig>): void {
    const state = useAppStore.getState();
    if (state.settings) save({ ...effectiveSetting(state, "council"), ...change });
  }

  // The switch shows council.enabled and not the click, so it stays off while the question is open
  // and after a refusal.
  async function enable(): Promise<void> {
    const confirmed = await useAppStore.getState().requestConfirm({
      title: t("settings.councilEnabled.confirmTitle"),
      message: t("settings.councilEnabled.confirmMessage", { engine }),
      confirmLabel: t("settings.councilEnabled.confirmButton"),
      focusCancel: true,
    });
    if (confirmed) saveCouncil({ enabled: true });
  }

  return (
    <>
      <SwitchRow
        label={t("settings.councilEnabled.label")}
        hint={t("settings.councilEnabled.description")}
        checked={council.enabled}
        onChange={(enabled) => (enabled ? enable() : saveCouncil({ enabled }))}
      />
      {council.enabled && (
        <>
          <MembersRow
            members={council.members}
            agents={agents}
            onChange={(members) => saveCouncil({ members })}
          />
          <SettingRow
            stacked
            label={t("settings.consensusMode.label")}
            hint={t("settings.consensusMode.description")}
          >
            {(naming) => (
              <Select
                {...naming}
                short
                value={council.consensusMode}
                options={CONSENSUS_MODES.map((value) => ({
                  value,
                  label: t(`settings.consensusMode.${value}Option`),
                }))}
                onChange={(consensusMode) => saveCouncil({ consensusMode })}
              />
            )}
          </SettingRow>
          <TimeoutRow
            seconds={council.timeoutSeconds}
            onChange={(timeoutSeconds) => saveCouncil({ timeoutSeconds })}
          />
        </>
      )}
      <NotSaved error={error} />
    </>
  );
}

interface MembersRowProps {
  members: CouncilConfig["members"];
  agents: DetectedAgent[];
  onChange(members: CouncilConfig["members"]): void;
}

function MembersRow({ members, agents, onChange }: MembersRowProps) {
  const { t } = useTranslation();
  return (
    <SettingRow label={t("settings.councilMembers.label")} hint={t("settings.councilMembers.description")}>
      {(naming) => (
        <fieldset {...naming} className="grid flex-1 gap-2">
          {COUNCIL_AGENT_IDS.map((id) => {
            // An agent that isn't found can't be ticked or unticked, but its stored choice still
            // shows and is kept when other members change. Until detection answers, this holds for
            // all of them.
            const found = agents.some((agent) => agent.id === id && agent.found);
            const name = councilAgentLabel(id);
            return (
              <Checkbox
                key={id}
                label={found ? name : `${name} (${t("settings.councilMembers.notDetected")})`}
                checked={members[id]}
                disabled={!found}
                onChange={(takesPart) => onChange({ ...members, [id]: takesPart })}
              />
            );
          })}
        </fieldset>
      )}
    </SettingRow>
  );
}

function TimeoutRow({ seconds, onChange }: { seconds: number; onChange(seconds: number): void }) {
  const { t } = useTranslation();
  // Null means that nobody is typing and the saved seconds show. Text is kept as typed, since
  // clamping at each key would change a number before it is complete.
  const [typed, setTyped] = useState<string | null>(null);

  // Runs on leaving the field; Enter gets here too, by blurring it, unless the key belongs to an
  // input method's composition.
  function commit({ target }: FocusEvent<HTMLInputElement>): void {
    if (typed === null) return;
    // For text that is no number, the browser reports an empty value with badInput set, and the
    // saved seconds stay. A field that was really emptied gives Number("") = 0, which is then
    // clamped like any other number.
    const clamped = target.validity.badInput ? seconds : clampTimeoutSeconds(Number(typed));
    setTyped(null);
    // Typing the saved number again, or one that clamps to it, saves nothing.
    if (clamped !== seconds) onChange(clamped);
  }

  return (
    <SettingRow
      label={t("settings.councilTimeout.label")}
      hint={t("settings.councilTimeout.description", TIMEOUT_RANGE)}
    >
      {(naming) => (
        <Field
          {...naming}
          {...TIMEOUT_RANGE}
          short
          type="number"
          data-unit="seconds"
          value={typed ?? String(seconds)}
          onChange={(event) => setTyped(event.target.value)}
          onBlur={commit}
          onKeyDown={(event) => event.key === "Enter" && !isImeComposing(event) && event.currentTarget.blur()}
        />
      )}
    </SettingRow>
  );
}
