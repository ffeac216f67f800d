/*
 * Lets the user pick the agent executable and engine, from a drop-down of detected installations
 * or by typing a path. A scan on mount fills the list, and agentSelection works out from the two
 * settings, that list and the `typing` flag which entry is shown. Choices, picked files and typed
 * text go into the settings draft, which flows back in through useSetting and moves the selection
 * again. The drop-down therefore has no value of its own to keep in step.
 */
import { Field } from "@renderer/kit/field";
import { IconButton } from "@renderer/kit/icon-button";
import { Notice } from "@renderer/kit/notice";
import { Select } from "@renderer/kit/select";
import { SettingRow } from "@renderer/kit/setting-row";
import { useAppStore } from "@renderer/store/app-store";
import { quietly } from "@renderer/store/quietly";
import { AGENT_ENGINE_LABELS } from "@shared/engine/agent-engine-label";
import { AGENT_ENGINE_KINDS } from "@shared/engine/engine-kind";
import type { OruInstallation } from "@shared/engine/oru-status";
import { FolderOpen, RefreshCw } from "lucide-react";
import { useCallback, useEffect, useState } from "react";
import { useTranslation } from "react-i18next";
import {
  AUTO_CHOICE,
  agentSelection,
  CUSTOM_CHOICE,
  MISSING_QUON_CHOICE,
  settingsForChoice,
  settingsForPath,
} from "./agent-choice";
import { useSetting } from "./use-setting";

/** One scan runs at a time, so no reply can overtake another. */
function useInstallations() {
  // Empty until the first reply. A configured path such as /opt/oru counts as custom until then,
  // and moves to its own entry once the scan lists it with the same engine.
  const [installs, setInstalls] = useState<OruInstallation[]>([]);
  // Starts true because the effect below scans on mount; otherwise the first render would announce
  // that nothing was detected.
  const [scanning, setScanning] = useState(true);
  // The empty dependency list keeps this function the same between renders, so the effect that
  // depends on it doesn't start a scan after every render.
  const scan = useCallback(async (options?: { force: true }) => {
    setScanning(true);
    // Without a reply the list becomes empty instead of keeping the entries of the last scan.
    setInstalls((await quietly(oruDesktop.oru.detectInstallations(options)))?.installations ?? []);
    setScanning(false);
  }, []);
  // `void` drops the promise, since React would take a returned value for the effect's cleanup
  // function.
  useEffect(() => void scan(), [scan]);
  // The rescan button is merely marked aria-disabled, which doesn't stop clicks, so a click during
  // a scan has to be ignored here.
  return { installs, scanning, rescan: () => scanning || scan({ force: true }) };
}

/** Which engine new sessions start with. */
export function AgentSection() {
  const { t } = useTranslation();
  const { installs, scanning, rescan } = useInstallations();
  const [path, draftPath] = useSetting("oruExecutablePath");
  const [engine, draftEngine] = useSetting("oruEngine");
  // Needed because some typed paths mean something else to agentSelection: "oru" with the engine
  // on "auto" would turn the entry to automatic while the user is still typing.
  const [typing, setTyping] = useState(false);
  // A path that passes through a known one as it is typed must not take the field away.
  const [inField, setInField] = useState(false);
  const { setSettingsDraft } = useAppStore.getState();
  // Compares the saved settings with the values shown here. The selector gives a boolean, so store
  // changes that leave the answer alone cause no new render; before the settings are loaded it is
  // false.
  const changePending = useAppStore(
    ({ settings }) =>
      settings !== null && (settings.oruExecutablePath !== path || settings.oruEngine !== engine),
  );
  const selection = agentSelection({ oruExecutablePath: path, oruEngine: engine }, installs, typing);

  // The entry for a missing quon is offered just while it is selected, so that the drop-down has
  // an option for its current value. It disappears once a scan finds an installation of that kind.
  const choices = [
    { value: AUTO_CHOICE, label: t("settings.agentInstallation.autoDetectOption") },
    ...installs.map(({ kind, path }) => ({
      value: path,
      label: t("settings.agentInstallation.installedOption", { engine: AGENT_ENGINE_LABELS[kind], path }),
    })),
    ...(selection === MISSING_QUON_CHOICE
      ? [{ value: selection, label: t("settings.agentInstallation.quonNotFoundOption") }]
      : []),
    { value: CUSTOM_CHOICE, label: t("settings.agentInstallation.customPathOption") },
  ];
  const found =
    installs.length > 0
      ? t("settings.agentInstallation.detectedCount", { count: installs.length })
      : t("settings.agentInstallation.noneDetected");

  function choose(choice: string): void {
    // Choosing any other entry ends the typing state, or the selection could stay on the custom
    // entry.
    setTyping(choice === CUSTOM_CHOICE);
    setSettingsDraft(settingsForChoice(choice, installs));
  }

  // A dismissed dialog leaves the draft alone. A picked path that belongs to a detected
  // installation brings its engine along through settingsForPath; for an unknown path the engine
  // stays as it was.
  async function pickPath(): Promise<void> {
    const title = t("settings.agentInstallation.selectDialogTitle");
    const picked = await quietly(oruDesktop.system.openDialog({ title, mode: "either" }));
    if (picked) setSettingsDraft(settingsForPath(picked, installs));
  }

  return (
    <SettingRow
      stacked
      label={t("settings.agentInstallation.label")}
      hint={t("settings.agentInstallation.description")}
    >
      {(naming) => (
        <>
          <div className="lineup">
            <Select
              {...naming}
              short
              className="fill"
              value={selection}
              options={choices}
              onChange={choose}
            />
            <IconButton
              icon={FolderOpen}
              label={t("settings.agentInstallation.chooseExecutableTitle")}
              onClick={pickPath}
            />
            <IconButton
              icon={RefreshCw}
              label={t("settings.agentInstallation.rescanTitle")}
              busy={scanning}
              aria-disabled={scanning}
              onClick={rescan}
            />
          </div>
          {(inField || selection === CUSTOM_CHOICE || selection === MISSING_QUON_CHOICE) && (
            <div className="lineup">
              <Field
                short
                code
                className="fill"
                aria-label={t("settings.agentInstallation.pathAriaLabel")}
                placeholder={t("settings.agentInstallation.pathPlaceholder")}
                value={path}
                onFocus={() => setInField(true)}
                onBlur={() => setInField(false)}
                onChange={(event) => {
                  // Set before the draft changes, so the custom entry holds while the text passes
                  // through values with a meaning of their own. A path and engine that match an
                  // installation still win, and then `inField` keeps the field open.
                  setTyping(true);
                  // Typing changes the path alone. With the engine on "auto", a typed path of a
                  // detected installation stays custom until the engine beside it is set to match.
                  draftPath(event.target.value);
                }}
              />
              <Select
                short
                aria-label={t("settings.agentInstallation.engineAriaLabel")}
                value={engine}
                options={[
                  { value: "auto", label: t("settings.agentInstallation.engineAutoOption") },
                  ...AGENT_ENGINE_KINDS.map((value) => ({ value, label: AGENT_ENGINE_LABELS[value] })),
                ]}
                onChange={draftEngine}
              />
            </div>
          )}
          <p className="small quiet" aria-live="polite">
            {scanning ? t("settings.agentInstallation.scanningStatus") : found}
          </p>
          {changePending && <Notice>{t("settings.agentInstallation.appliesToNewSessions")}</Notice>}
        </>
      )}
    </SettingRow>
  );
}
