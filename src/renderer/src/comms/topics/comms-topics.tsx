import { EmptyState } from "@renderer/kit/empty-state";
import { Page } from "@renderer/kit/page";
import { useAppStore } from "@renderer/store/app-store";
import { Lock } from "lucide-react";
import { useEffect, useState } from "react";
import { useTranslation } from "react-i18next";
import { useStore } from "zustand";
import { BackButton } from "./back-button";
import { createGate } from "./gate";
import { TopicWorkspace } from "./topic-workspace";

interface CommsTopicsProps {
  /** Opens on the brief preview. */
  brief?: boolean;
  onBack(): void;
}

/** The user's topics, where they may be shown. */
export function CommsTopics({ brief = false, onBack }: CommsTopicsProps) {
  const { t } = useTranslation();
  const workspaceId = useAppStore((state) => state.activeWorkspace?.id);
  const [gate] = useState(createGate);
  const { admitted, isShut } = useStore(gate.store);
  useEffect(() => gate.watch(), [gate]);
  useEffect(() => void gate.ask(workspaceId), [gate, workspaceId]);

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
      <EmptyState icon={Lock}>{t("topics.privateGate")}</EmptyState>
    </Page>
  );
}
