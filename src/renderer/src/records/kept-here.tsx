import { useTranslation } from "react-i18next";

/** Says that what is typed beside it outlasts the window, though nothing has saved it yet. */
export function KeptHere({ failed }: { failed: boolean }) {
  const { t } = useTranslation();
  return (
    <span className="small quiet" role="status">
      {t(failed ? "workspaceContent.draftFailed" : "hosted.localDraft")}
    </span>
  );
}
