import { IconButton } from "@renderer/kit/icon-button";
import { MessageForm } from "@renderer/kit/message-form";
import { Select } from "@renderer/kit/select";
import { useFocusAfterBusy } from "@renderer/kit/use-focus-after-busy";
import { useAppStore } from "@renderer/store/app-store";
import { readLocal } from "@renderer/util/local-storage";
import { keepText } from "@renderer/util/unsaved-text";
import { labelAmongAlike } from "@shared/workspaces/alike";
import { ArrowUp, Folder, FolderPlus } from "lucide-react";
import { useEffect, useState } from "react";
import { useTranslation } from "react-i18next";
import { REQUEST_PROJECT_KEY } from "./home-actions";

const MAX_REQUEST_LENGTH = 32_000;
const UNSENT_KEY = "oru-desktop.home-request";

interface RequestBoxProps {
  busy: boolean;
  /** True when it succeeded: the chat then takes this view's place. Otherwise the text stays for another try. */
  onStart(workspaceId: string, prompt: string): Promise<boolean>;
  onAddProject(): void;
}

/** The home view is opened to write in. In the hub's place the box takes only a focus that nothing else claims. */
function mayTakeFocus(): boolean {
  if (document.querySelector('[aria-modal="true"]')) return false;
  return useAppStore.getState().currentView === "home" || document.activeElement === document.body;
}

export function RequestBox({ busy, onStart, onAddProject }: RequestBoxProps) {
  const { t } = useTranslation();
  const workspaces = useAppStore((state) => state.workspaces);
  const activeWorkspace = useAppStore((state) => state.activeWorkspace);
  const [text, setText] = useState(() => readLocal(UNSENT_KEY) ?? "");
  const [chosenId, setChosenId] = useState(() => (text && readLocal(REQUEST_PROJECT_KEY)) || "");
  const field = useFocusAfterBusy<HTMLTextAreaElement>(busy);

  const chosen = workspaces.find(({ id }) => id === chosenId);
  // What was written for a project that is gone is for no other, until the user says so.
  const isOrphaned = text !== "" && chosenId !== "" && !chosen;
  const workspace = chosen ?? (isOrphaned ? undefined : (activeWorkspace ?? workspaces[0]));
  const canStart = workspace !== undefined && text.trim() !== "" && !busy;
  const options = workspaces.map((each) => ({ value: each.id, label: labelAmongAlike(each, workspaces) }));
  if (!workspace) options.unshift({ value: "", label: t("calm.chooseProject") });

  useEffect(() => {
    if (mayTakeFocus()) field.current?.focus({ preventScroll: true });
  }, [field]);

  // A request is meant for the project that stood beside it as it was begun, whichever is activated later.
  const meantFor = text && workspace?.id;
  useEffect(() => {
    if (!meantFor) return;
    setChosenId(meantFor);
    keepText(REQUEST_PROJECT_KEY, meantFor);
  }, [meantFor]);

  function forget() {
    keepText(UNSENT_KEY, null);
    keepText(REQUEST_PROJECT_KEY, null);
  }

  function type(typed: string) {
    if (!text && workspace) setChosenId(workspace.id);
    setText(typed);
    keepText(UNSENT_KEY, typed || null);
  }

  async function start() {
    if (canStart && (await onStart(workspace.id, text))) forget();
  }

  return (
    <MessageForm
      ref={field}
      className="mt-6"
      fieldClassName="max-h-[40vh] min-h-18"
      label={t("calm.taskPrompt")}
      placeholder={t("calm.taskPlaceholder")}
      maxLength={MAX_REQUEST_LENGTH}
      disabled={busy}
      value={text}
      onType={type}
      sendsWith={({ ctrlKey, metaKey }) => ctrlKey || metaKey}
      onSend={start}
    >
      <Select
        bare
        icon={Folder}
        className="min-w-0 max-w-72"
        aria-label={t("calm.project")}
        disabled={busy}
        value={workspace?.id ?? ""}
        options={options}
        onChange={setChosenId}
      />
      <IconButton icon={FolderPlus} label={t("calm.addProject")} onClick={() => onAddProject()} />
      <IconButton
        type="submit"
        variant="send"
        icon={ArrowUp}
        className="ml-auto"
        label={t("calm.startTask")}
        busy={busy}
        disabled={!canStart}
      />
    </MessageForm>
  );
}
