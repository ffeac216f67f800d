/*
 * Draws one theme of the gallery, as a card in the list or as the larger detail view. Both share a
 * byline with the name, kind, author and install button, and neither keeps the install state: it
 * comes in as a prop and onInstall reports the click. The detail view also fetches the author's
 * screenshot, which is the one piece of state held here.
 */
import { Badge } from "@renderer/kit/badge";
import { Button, type ButtonProps } from "@renderer/kit/button";
import { onFirstClick } from "@renderer/kit/first-click";
import { Waiting } from "@renderer/kit/waiting";
import { type Reply, replying } from "@shared/ipc/reply";
import type { ThemeGalleryEntry } from "@shared/themes/channels";
import { Check, User } from "lucide-react";
import { useEffect, useState } from "react";
import { useTranslation } from "react-i18next";
import styles from "./gallery-entry.module.css";
import { ThemePreview } from "./theme-preview";

/**
 * Undefined stands for a theme that isn't installed and isn't being installed; the button then
 * offers the installation.
 */
export type InstallState = "installing" | "installed" | undefined;

interface EntryProps {
  entry: ThemeGalleryEntry;
  install: InstallState;
  onInstall(): void;
}

export function ThemeCard({ focused, onOpen, ...props }: EntryProps & { focused: boolean; onOpen(): void }) {
  const { t } = useTranslation();
  const { name, theme, description } = props.entry;
  // The opener is a button of its own beside the install button, since HTML doesn't allow one
  // button inside another. It has no text, so its aria-label is its whole name.
  return (
    <li className={styles.card}>
      <button
        type="button"
        // biome-ignore lint/a11y/noAutofocus: the way back from the details ends where it began
        autoFocus={focused}
        className={styles.opener}
        aria-label={t("themes.gallery.viewDetailsAria", { name })}
        onClick={onOpen}
      />
      {theme && <ThemePreview theme={theme} />}
      <Byline {...props} size="short" />
      {description && <p className="small soft two-lines wrap-anywhere">{description}</p>}
    </li>
  );
}

export function ThemeDetail(props: EntryProps) {
  const { name, theme, description, screenshotUrl } = props.entry;
  // The preview, description and screenshot are left out when the entry lacks them. The key gives
  // another address a fresh Screenshot, so the picture or failure of the last one isn't carried
  // over.
  return (
    <div className="grid grid-cols-1 gap-4">
      {theme && <ThemePreview theme={theme} detail />}
      <Byline {...props} variant="primary" />
      {description && <p className="read soft wrap-anywhere">{description}</p>}
      {screenshotUrl && <Screenshot key={screenshotUrl} url={screenshotUrl} name={name} />}
    </div>
  );
}

/**
 * What remains in `look` goes to the button: the card asks for a short one, the detail view for
 * the primary variant.
 */
function Byline({ entry, install, onInstall, ...look }: EntryProps & Pick<ButtonProps, "size" | "variant">) {
  const { t } = useTranslation();
  // Has a label for the two states that aren't undefined, so a new InstallState without a text
  // here fails the type check.
  const labels = { installing: t("themes.gallery.installingLabel"), installed: t("common.installed") };
  return (
    <div className="lineup">
      <div className="fill">
        <span className="lineup">
          <span className="strong cut">{entry.name}</span>
          <Badge>{t(`themes.kind.${entry.kind}`)}</Badge>
        </span>
        {entry.author && (
          <span className="lineup close small quiet">
            <User className="icon tiny" />
            <span className="cut">{entry.author}</span>
          </span>
        )}
      </div>
      <Button
        {...look}
        icon={install === "installed" ? Check : undefined}
        busy={install === "installing"}
        disabled={install === "installed"}
        onClick={onFirstClick(onInstall)}
      >
        {install ? labels[install] : t("common.install")}
      </Button>
    </div>
  );
}

function Screenshot({ url, name }: { url: string; name: string }) {
  const { t } = useTranslation();
  // Undefined while the request is running; after that the reply tells success from failure.
  const [shot, setShot] = useState<Reply<{ dataUri: string }>>();
  // A reply can succeed and still carry data that the browser can't show as an image. The img
  // element reports that through onError.
  const [undecodable, setUndecodable] = useState(false);
  // The picture is requested through the bridge and comes back as a data URI, so the img element
  // doesn't load the remote address itself.
  useEffect(() => void replying(oruDesktop.themes.galleryImage(url)).then(setShot), [url]);

  // The order matters: `shot.ok` can't be read before a reply exists, and `dataUri` is there just
  // on a successful one. A failed request and an undecodable picture end in the same message.
  function picture() {
    if (!shot) return <Waiting>{t("themes.gallery.screenshotLoading")}</Waiting>;
    if (!shot.ok || undecodable) return <p className="quiet">{t("themes.gallery.screenshotError")}</p>;
    return (
      <img
        className="max-h-80 w-full object-contain"
        src={shot.dataUri}
        alt={t("themes.gallery.screenshotAlt", { name })}
        onError={() => setUndecodable(true)}
      />
    );
  }

  // The caption stays in place while the picture loads and when it fails.
  return (
    <figure>
      <figcaption className="label">{t("themes.gallery.authorScreenshotLabel")}</figcaption>
      {picture()}
    </figure>
  );
}
