import { Button } from "@renderer/kit/button";
import { Head } from "@renderer/kit/head";
import { Table, TableRow } from "@renderer/kit/table";
import { localTime } from "@renderer/util/local-time";
import type { FlatRow } from "@shared/records/travel-operations";
import { travelText } from "@shared/travel/travel-values";
import { useEffect, useRef, useState } from "react";
import { useTranslation } from "react-i18next";
import { SavedTravelerPreview } from "./traveler-preview";

interface PackVersionsProps {
  versions: FlatRow[];
  /** Of the sources as they are. */
  digest: string;
  openDocument(id: string): void;
}

/** The packs that were reviewed and saved, and one of them in full. */
export function PackVersions({ versions, digest, openDocument }: PackVersionsProps) {
  const { t, i18n } = useTranslation();
  const [shown, setShown] = useState<FlatRow | null>(null);
  const opener = useRef<HTMLElement>(null);
  const title = t("travelPack.savedVersions");

  function close() {
    setShown(null);
    opener.current?.focus();
  }

  return (
    <section>
      <Head title={title} />
      {versions.length === 0 ? (
        <p className="quiet">{t("travelPack.noVersions")}</p>
      ) : (
        <Table label={title} variant="reflows">
          <tbody>
            {versions.map((version) => {
              const isCurrent = version.source_digest === digest;
              const marks = [
                localTime(travelText(version, "reviewed_at"), i18n.language),
                t(isCurrent ? "travelPack.currentSources" : "travelPack.sourcesChanged"),
              ];
              return (
                <TableRow key={version.id} name={travelText(version, "name")} line={marks.join(" · ")}>
                  <td className="acts">
                    <Button
                      variant="bare"
                      size="short"
                      onClick={({ currentTarget }) => {
                        opener.current = currentTarget;
                        setShown(version);
                      }}
                    >
                      {t("travelPack.preview")}
                    </Button>
                  </td>
                </TableRow>
              );
            })}
          </tbody>
        </Table>
      )}
      {shown && <ShownVersion key={shown.id} version={shown} onClose={close} openDocument={openDocument} />}
    </section>
  );
}

interface ShownVersionProps {
  version: FlatRow;
  onClose(): void;
  openDocument(id: string): void;
}

function ShownVersion({ version, onClose, openDocument }: ShownVersionProps) {
  const { t } = useTranslation();
  const title = useRef<HTMLHeadingElement>(null);
  // It may open below what is in sight.
  useEffect(() => title.current?.focus(), []);
  return (
    <section className="mt-8">
      <Head title={travelText(version, "name")} titleRef={title}>
        <Button onClick={onClose}>{t("travelPack.closePreview")}</Button>
      </Head>
      <SavedTravelerPreview row={version} openDocument={openDocument} />
    </section>
  );
}
