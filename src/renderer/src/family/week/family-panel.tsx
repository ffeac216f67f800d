/*
 * Puts a heading, and where needed a choice of workspace, above the week of one household. A
 * `workspaceId` from outside wins and hides the choice; otherwise the picked id counts as long as
 * the store still lists it.
 */
import { Head } from "@renderer/kit/head";
import { Page } from "@renderer/kit/page";
import { Select } from "@renderer/kit/select";
import { useAppStore } from "@renderer/store/app-store";
import { useState } from "react";
import { useTranslation } from "react-i18next";
import { FamilyWorkspace } from "./family-workspace";

/** One week of a shared household. Without a workspace the user chooses it here. */
export function FamilyPanel({ workspaceId }: { workspaceId?: string }) {
  const { t } = useTranslation();
  const workspaces = useAppStore((state) => state.workspaces);
  // Read once, at the first render: a later change of the active workspace does not move the
  // choice made here.
  const [pickedId, setPickedId] = useState(() => useAppStore.getState().activeWorkspace?.id ?? "");
  // It may have been removed.
  const shownId = workspaceId ?? workspaces.find(({ id }) => id === pickedId)?.id ?? "";

  // An empty `shownId` leaves just the heading. The key remounts the weeks for another workspace,
  // so no local state is carried over.
  return (
    <>
      <Head of="page" eyebrow={t("family.eyebrow")} title={t("family.title")} line={t("family.subtitle")}>
        {workspaceId === undefined && (
          <Select
            aria-label={t("groceries.workspace")}
            value={shownId}
            options={[
              { value: "", label: t("groceries.selectWorkspace") },
              ...workspaces.map(({ id, name }) => ({ value: id, label: name })),
            ]}
            onChange={setPickedId}
          />
        )}
      </Head>
      {shownId && <FamilyWorkspace key={shownId} workspaceId={shownId} />}
    </>
  );
}

/** The same as a view of its own. */
export const FamilyView = () => (
  <Page>
    <FamilyPanel />
  </Page>
);
