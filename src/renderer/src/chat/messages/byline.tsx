import { useAppStore } from "@renderer/store/app-store";
import { useConversationPresentation } from "@renderer/store/interface/conversation-presentation";
import { RelativeTime } from "@renderer/util/relative-time";
import { modelDisplayName } from "@shared/models/models-config";
import { AGENT_LABEL } from "@shared/permissions/permission-gate";
import styles from "./messages.module.css";

interface BylineProps {
  provider?: string;
  model: string;
  timestamp?: number;
}

export function Byline({ provider, model, timestamp }: BylineProps) {
  const technical = useConversationPresentation((state) => state.technicalDetails);
  return (
    <p className={styles.byline}>
      <strong>{(technical && provider) || AGENT_LABEL}</strong>
      {technical && <ModelName provider={provider} model={model} />}
      {timestamp !== undefined && (
        <>
          {" · "}
          <RelativeTime timestamp={timestamp} />
        </>
      )}
    </p>
  );
}

function ModelName({ provider, model }: Pick<BylineProps, "provider" | "model">) {
  const customModels = useAppStore((state) => state.customModels);
  return ` · ${modelDisplayName(model, customModels, provider)}`;
}
