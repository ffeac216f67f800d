import { Head } from "@renderer/kit/head";
import { Page } from "@renderer/kit/page";
import { Select } from "@renderer/kit/select";
import { useAppStore } from "@renderer/store/app-store";
import { useState } from "react";
import { useTranslation } from "react-i18next";
import { GroceryWorkspace } from "./grocery-workspace";
import { useGroceryNavigation } from "./use-grocery-navigation";

/** Plans a household's weekly groceries. It buys nothing. */
export function GroceriesPanel() {
  const { t } = useTranslation();
  const workspaces = useAppStore((state) => state.workspaces);
  const target = useGroceryNavigation((navigation) => navigation.target);
  const [chosen, setChosen] = useState(
    () => target?.workspaceId ?? useAppStore.getState().activeWorkspace?.id ?? "",
  );
  const [followed, setFollowed] = useState(target?.nonce);
  const [dirty, setDirty] = useState(false);

  if (target && target.nonce !== followed && !dirty) {
    setFollowed(target.nonce);
    setChosen(target.workspaceId);
  }

  // It may have been removed.
  const shown = workspaces.some(({ id }) => id === chosen) ? chosen : "";
  return (
    <Page>
      <Head
        of="page"
        eyebrow={t("groceries.eyebrow")}
        title={t("groceries.title")}
        line={t("groceries.subtitle")}
      >
        <Select
          aria-label={t("groceries.workspace")}
          value={shown}
          options={[
            { value: "", label: t("groceries.selectWorkspace") },
            ...workspaces.map(({ id, name }) => ({ value: id, label: name })),
          ]}
          disabled={dirty}
          onChange={setChosen}
        />
      </Head>
      {shown && <GroceryWorkspace key={shown} id={shown} onDirty={setDirty} />}
    </Page>
  );
}
