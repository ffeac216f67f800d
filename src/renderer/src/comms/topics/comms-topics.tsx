/*
 * Decides whether the user's topics or a locked page is shown. A gate asks for the status of the
 * active workspace, and the topics appear once it has admitted that workspace. Otherwise the page
 * offers to open a suitable one, and doing so puts a new gate in place, which makes both effects
 * run again and ask afresh.
 */
import { EmptyState } from "@renderer/kit/empty-state";
import { Page } from "@renderer/kit/page";
import { SignInNotice } from "@renderer/records/sign-in-notice";
import { useAppStore } from "@renderer/store/app-store";
import type { HostedConnection } from "@shared/hosted/hosted-workspace";
import { Lock } from "lucide-react";
import { useEffect, useState } from "react";
import { useTranslation } from "react-i18next";
import { useStore } from "zustand";
import { OpenWorkspace } from "../open-workspace";
import { BackButton } from "./back-button";
import { createGate } from "./gate";
import { TopicWorkspace } from "./topic-workspace";

/** Another account's own workspace shows none of them. */
const isOwn = ({ binding }: HostedConnection, active?: HostedConnection) =>
  binding.visibility === "personal" && (!active || active.binding.accountId === binding.accountId);

interface CommsTopicsProps {
  /** Opens on the brief preview. */
  brief?: boolean;
  onBack(): void;
}

/** The user's topics, where they may be shown. */
export function CommsTopics({ brief = false, onBack }: CommsTopicsProps) {
  const { t } = useTranslation();
  const workspaceId = useAppStore((state) => state.activeWorkspace?.id);
  const [gate, setGate] = useState(createGate);
  const { admitted, isShut } = useStore(gate.store);
  // Effects run in order, so the watch is in place before the question goes out, and a change of
  // connection in between still shuts the gate.
  useEffect(() => gate.watch(), [gate]);
  useEffect(() => void gate.ask(workspaceId), [gate, workspaceId]);

  // Right after a switch, `admitted` can still name the former workspace, since the effect that
  // clears it runs after the render. Comparing the ids keeps that answer from counting for the new
  // one.
  if (admitted && !isShut && admitted.workspaceId === workspaceId)
    return (
      <TopicWorkspace
        key={workspaceId}
        initialBrief={brief}
        owner={admitted.owner}
        gate={gate}
        onBack={onBack}
      />
    );
  return (
    <Page>
      <BackButton onBack={onBack} />
      {workspaceId && (
        <SignInNotice workspaceId={workspaceId} error="sign-in-again">
          {null}
        </SignInNotice>
      )}
      <EmptyState icon={Lock} action={<OpenWorkspace suits={isOwn} onOpened={() => setGate(createGate())} />}>
        {t("topics.privateGate")}
      </EmptyState>
    </Page>
  );
}
