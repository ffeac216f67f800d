/*
 * Composes the home view: a greeting, the box for a new request, cards for the first projects and
 * the latest conversations. A request goes from RequestBox through attempt to the store's
 * launchTask, and the boolean that comes back tells the box whether to forget its kept text.
 * Adding a project runs through one handler, shared by the box and the heading of the projects
 * section.
 */
import { assistantOpener } from "@renderer/content/copilot-store";
import { Button, LinkButton } from "@renderer/kit/button";
import { Notice } from "@renderer/kit/notice";
import { useAppStore } from "@renderer/store/app-store";
import { useAttempt } from "@renderer/util/use-attempt";
import { AGENT_LABEL } from "@shared/permissions/permission-gate";
import { Sparkle } from "lucide-react";
import { useTranslation } from "react-i18next";
import { CalmPage, CalmSection } from "../calm-page";
import { addProject } from "./home-actions";
import { RecentConversations } from "./recent-conversations";
import { RequestBox } from "./request-box";
import { WorkspaceCards } from "./workspace-cards";

export function CalmHome() {
  const { t } = useTranslation();
  const launchTask = useAppStore((state) => state.launchTask);
  // One useAttempt serves both actions here, so a failed launch and a failed addProject lead to
  // the same notice under the box.
  const { busy, failed, attempt, fail } = useAttempt();
  // addProject rejects when the picker or the adding fails, and the catch keeps that from becoming
  // an unhandled rejection. A cancelled picker resolves, so no notice appears.
  const onAddProject = () => addProject().catch(fail);
  const addButton = (
    <Button variant="bare" size="short" onClick={onAddProject}>
      {t("calm.addProject")}
    </Button>
  );

  return (
    <CalmPage>
      <p className="small quiet mb-3 flex items-center gap-2 not-[:lang(zh)]:tracking-[0.06em]">
        <Sparkle className="icon" />
        {t("calm.yourSpace")}
      </p>
      <h1 className="greeting">{t("calm.welcome")}</h1>
      <p className="read soft mt-1">{t("calm.intro", { name: AGENT_LABEL })}</p>
      <RequestBox
        busy={busy}
        onStart={(workspaceId, prompt) => attempt(() => launchTask({ workspaceId, prompt }))}
        onAddProject={onAddProject}
      />
      {failed && (
        <Notice variant="bad" className="mt-3">
          {t("calm.launchError")}
        </Notice>
      )}
      <p className="small quiet mt-3 flex flex-wrap justify-between gap-x-4 gap-y-1">
        {t("calm.taskHint")}
        <LinkButton {...assistantOpener}>{t("calm.thinkWith", { name: AGENT_LABEL })}</LinkButton>
      </p>
      <CalmSection title={t("calm.projects")} action={addButton}>
        <WorkspaceCards />
      </CalmSection>
      <CalmSection title={t("calm.pickUp")}>
        <RecentConversations />
      </CalmSection>
    </CalmPage>
  );
}
