/*
 * Asks for a project, a prompt and whether to isolate the work, then hands them to the store's
 * `launchTask`. The form's values live in kept state, which `close` empties, while `busy` and
 * `failure` belong to the open dialog. The project to launch in is worked out on each render from
 * the kept choice, the present workspaces and the isolation flag. Submitting and the keyboard
 * shortcut both end in `launch`, which closes the dialog on success and otherwise leaves it open.
 */
import { Checkbox } from "@renderer/kit/checkbox";
import { closeAnd } from "@renderer/kit/dialog-focus";
import { Labelled, TextArea } from "@renderer/kit/field";
import { FormDialog } from "@renderer/kit/form-dialog";
import { isImeComposing } from "@renderer/kit/ime-composing";
import { Select } from "@renderer/kit/select";
import { useEscape } from "@renderer/kit/use-escape";
import { useFocusAfterBusy } from "@renderer/kit/use-focus-after-busy";
import { useAppStore } from "@renderer/store/app-store";
import { focusComposer } from "@renderer/store/interface/composer-focus";
import { useKeptState } from "@renderer/util/use-kept-state";
import { agentEngineLabel, DEFAULT_AGENT_ENGINE_LABEL } from "@shared/engine/agent-engine-label";
import { labelAmongAlike } from "@shared/workspaces/alike";
import { projectOf } from "@shared/workspaces/workspace";
import { GitBranch, Play } from "lucide-react";
import { type KeyboardEvent, useState } from "react";
import { useTranslation } from "react-i18next";
import * as z from "zod/mini";

const taskSchema = z.object({
  /** The project that it is meant for. */
  chosenId: z.optional(z.string()),
  prompt: z.string(),
  isolated: z.boolean(),
  /** It was chosen after `isolated`. */
  keepsProject: z.optional(z.boolean()),
});
/**
 * Derived from the schema, so the form's type and the shape given to `useKeptState` can't drift
 * apart.
 */
type Task = z.infer<typeof taskSchema>;

/** Starts a fresh session in a project and sends it a task at once. */
export function TaskLauncher({ onClose }: { onClose(): void }) {
  const { t } = useTranslation();
  const agent = useAppStore((state) => agentEngineLabel(state.oruEngine) ?? DEFAULT_AGENT_ENGINE_LABEL);
  const workspaces = useAppStore((state) => state.workspaces);
  const activeId = useAppStore((state) => state.activeWorkspace?.id);
  const [task, setTask] = useKeptState<Task>("oru-desktop.new-task", taskSchema, (kept) => kept);
  // With nothing kept, the form follows the active workspace. The first change starts from
  // `shown`, so typing a prompt also fixes the project shown at that moment.
  const shown: Task = task ?? { chosenId: activeId, prompt: "", isolated: false };
  // The order of the two choices matters. Ticking isolation after picking a workspace clears
  // `keepsProject`, and the task starts from what `projectOf` returns; picking a workspace while
  // the box is ticked sets it, and the task starts from that very workspace.
  const { chosenId, prompt, isolated, keepsProject } = shown;
  const change = (changed: Partial<Task>) => setTask((last) => ({ ...(last ?? shown), ...changed }));
  const [busy, setBusy] = useState(false);
  const [failure, setFailure] = useState<string | null>(null);
  const taskRef = useFocusAfterBusy<HTMLTextAreaElement>(busy);

  // The kept id may name a workspace that is gone, so it is looked up first. The active one comes
  // next, then the first in the list; with none at all the id is empty, like the lone option that
  // the select then offers.
  const meantId = workspaces.find(({ id }) => id === chosenId)?.id ?? activeId ?? workspaces[0]?.id ?? "";
  // From the tab of another task it would begin with the commits of that one.
  const workspaceId = isolated && !keepsProject ? projectOf(meantId, workspaces) : meantId;
  const projects = workspaces.map((each) => ({ value: each.id, label: labelAmongAlike(each, workspaces) }));
  // Trimmed for this test only: blanks alone are no task, but `launchTask` gets the prompt as
  // typed.
  const hasTask = prompt.trim() !== "";
  const invalid = !workspaceId || !hasTask;
  // A stray key must not throw a written task away.
  useEscape(() => {}, hasTask);

  // Also runs when the dialog is dismissed, so the draft goes then just as it does after a launch.
  function close() {
    setTask(() => null);
    onClose();
  }

  // The reason for a failure arrives through `onFailure`, not with the result. `busy` stays true
  // after a success, so the shortcut can't launch the task twice while the dialog closes.
  async function launch() {
    setBusy(true);
    setFailure(null);
    const launched = await useAppStore
      .getState()
      .launchTask({ workspaceId, prompt, isolated, onFailure: setFailure });
    if (launched) closeAnd(close, focusComposer);
    else setBusy(false);
  }

  function onKeyDown(event: KeyboardEvent) {
    // Plain Enter stays a line break. An Enter pressed during an IME composition only confirms the
    // word, so it must not launch either.
    if (event.key !== "Enter" || !(event.ctrlKey || event.metaKey) || isImeComposing(event)) return;
    event.preventDefault();
    // The shortcut calls `launch` directly, so it has to check for itself what the form is told
    // through `invalid` and `busy`.
    if (!invalid && !busy) void launch();
  }

  return (
    <FormDialog
      firm={hasTask}
      top
      title={t("calm.newTask")}
      line={t("taskLauncher.subtitle", { agent })}
      closeLabel={t("taskLauncher.closeAriaLabel")}
      submitLabel={t(busy ? "taskLauncher.starting" : "taskLauncher.startTask")}
      submitIcon={Play}
      busy={busy}
      locked={busy}
      invalid={invalid}
      failure={failure}
      onSubmit={launch}
      onClose={close}
    >
      <Labelled label={t("common.project")}>
        {(control) => (
          <Select
            {...control}
            className="w-full"
            value={workspaceId}
            options={
              projects.length > 0 ? projects : [{ value: "", label: t("taskLauncher.openProjectFirst") }]
            }
            disabled={projects.length === 0}
            onChange={(id) => change({ chosenId: id, keepsProject: isolated })}
          />
        )}
      </Labelled>
      <TextArea
        ref={taskRef}
        resizable
        data-autofocus
        rows={6}
        label={t("taskLauncher.task")}
        placeholder={t("taskLauncher.taskPlaceholder")}
        value={prompt}
        onChange={(event) => change({ prompt: event.target.value })}
        onKeyDown={onKeyDown}
      />
      <Checkbox
        checked={isolated}
        onChange={(isAsked) => change({ isolated: isAsked, keepsProject: false })}
        label={
          <>
            <span className="lineup close">
              {t("taskLauncher.isolatedWorktree.label")}
              <GitBranch className="icon tiny text-dim" />
            </span>
            <span className="small quiet block">{t("taskLauncher.isolatedWorktree.description")}</span>
          </>
        }
      />
      <p className="small quiet">{t("taskLauncher.footerNote")}</p>
    </FormDialog>
  );
}
