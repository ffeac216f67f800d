/*
 * Shows a message's id in a disclosure, with a button that hands this id to the reader's
 * writeTask; nothing is kept here.
 */
import { Button } from "@renderer/kit/button";
import { Disclosure } from "@renderer/kit/disclosure";
import { useTranslation } from "react-i18next";
import type { Feed } from "./feed";

/** At the end of every message. */
export function MessageDetails({ id, reader }: { id: string; reader: Feed }) {
  const { t } = useTranslation();
  return (
    <Disclosure variant="slight" title={t("commsPerson.details")}>
      <p className="code small wrap-anywhere">{id}</p>
      <Button size="short" className="my-1" onClick={() => reader.writeTask(id)}>
        {t("commsHome.acceptAction")}
      </Button>
    </Disclosure>
  );
}
