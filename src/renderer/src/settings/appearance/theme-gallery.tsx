/*
 * Shows the online theme gallery in a dialog, as a growing grid of cards or as the detail of one
 * entry. The listing is fetched once on mounting; the detail state decides which of the two views
 * is drawn. Both views install through the same function and read their progress from one map
 * keyed by URL, so an install begun on a card shows in its detail as well. Installed themes are
 * handed to the parent, while a failure stays here and appears in the footer.
 */
import { Button } from "@renderer/kit/button";
import { DialogHead, DialogOverlay, DialogSheet } from "@renderer/kit/dialog";
import { EmptyState } from "@renderer/kit/empty-state";
import { IconButton } from "@renderer/kit/icon-button";
import { Notice } from "@renderer/kit/notice";
import { useEscape } from "@renderer/kit/use-escape";
import { Waiting } from "@renderer/kit/waiting";
import { useAppStore } from "@renderer/store/app-store";
import { getRegisteredThemes } from "@renderer/themes/theme-registry";
import { t } from "@shared/i18n/translate";
import { type Reply, replying } from "@shared/ipc/reply";
import { isBuiltinThemeId } from "@shared/themes/builtin-ids";
import type { ThemeGalleryEntry } from "@shared/themes/channels";
import type { ThemeEntry } from "@shared/themes/theme-file";
import { ArrowLeft } from "lucide-react";
import { useEffect, useState } from "react";
import { useTranslation } from "react-i18next";
import { type InstallState, ThemeCard, ThemeDetail } from "./gallery-entry";

const GALLERY_PAGE_SIZE = 12;

/** An installed theme replaces the user's own of its name and kind, which they may have edited since. */
async function mayInstall({ name, kind, theme }: ThemeGalleryEntry): Promise<boolean> {
  // Built-in themes are skipped, since an install can only replace one of the user's own.
  const own = getRegisteredThemes().find(
    ({ id, file }) => !isBuiltinThemeId(id) && file.name === name && file.kind === kind,
  );
  // Nothing is lost when there is no such theme or the two are identical, so no question is asked.
  // The comparison depends on key order: equal contents in another order still lead to the
  // question.
  if (!own || JSON.stringify(own.file) === JSON.stringify(theme)) return true;
  return useAppStore.getState().requestConfirm({
    message: t("app.picker.replaceQuestion", { name }),
    confirmLabel: t("app.picker.replace"),
    danger: true,
  });
}

interface ThemeGalleryProps {
  onClose(): void;
  onInstalled(theme: ThemeEntry): void;
}

export function ThemeGallery({ onClose, onInstalled }: ThemeGalleryProps) {
  const { t } = useTranslation();
  // Undefined while the request runs, then a reply that holds either the themes or an error.
  // list() checks for these in that order.
  const [listing, setListing] = useState<Reply<{ themes: ThemeGalleryEntry[] }>>();
  const [visibleCount, setVisibleCount] = useState(GALLERY_PAGE_SIZE);
  const [installs, setInstalls] = useState<Record<string, InstallState>>({});
  // Only the latest failure is kept. The grid shows it whatever its entry, a detail only when the
  // URL is its own.
  const [installError, setInstallError] = useState<{ url: string; error: string } | null>(null);
  const [detail, setDetail] = useState<ThemeGalleryEntry | null>(null);
  /** The card that takes the focus when it appears. */
  const [focused, setFocused] = useState<ThemeGalleryEntry>();
  // The void keeps the promise from being returned to React, which expects a cleanup function or
  // nothing.
  useEffect(() => void replying(oruDesktop.themes.gallery()).then(setListing), []);

  // Remembers the open entry before closing it, so that its card takes the focus when the grid
  // appears again and keyboard users keep their place.
  function back(): void {
    setFocused(detail ?? undefined);
    setDetail(null);
  }
  // Active only while a detail is open, so that Escape then leads back to the grid.
  useEscape(back, detail !== null);

  async function install(entry: ThemeGalleryEntry): Promise<void> {
    // Asked before anything is marked, so a refusal leaves the card and any earlier error as they
    // were.
    if (!(await mayInstall(entry))) return;
    const { url } = entry;
    // Updates from the current map and not the one of this render. Several installs can overlap,
    // and each would otherwise wipe out the marks the others made while it waited.
    const mark = (state: InstallState) => setInstalls((states) => ({ ...states, [url]: state }));
    mark("installing");
    setInstallError(null);
    const reply = await replying(oruDesktop.themes.installFromUrl(url));
    // A failure clears the mark, which puts the entry back to the state of one never tried.
    mark(reply.ok ? "installed" : undefined);
    if (reply.ok) onInstalled(reply.theme);
    else setInstallError({ url, error: reply.error });
  }

  const entryProps = (entry: ThemeGalleryEntry) => ({
    entry,
    install: installs[entry.url],
    onInstall: () => install(entry),
  });

  function list() {
    if (!listing) return <Waiting>{t("themes.gallery.loading")}</Waiting>;
    if (!listing.ok) return <Failure>{t("themes.gallery.loadError", { error: listing.error })}</Failure>;
    const { themes } = listing;
    if (themes.length === 0) return <EmptyState>{t("themes.gallery.empty")}</EmptyState>;

    // The first hidden card takes the focus. With 30 themes and 12 visible, that is index 12, the
    // thirteenth; 24 are then shown and the button counts 6 more. The next press raises the limit
    // to 36 and the button goes.
    function showMore(): void {
      setFocused(themes[visibleCount]);
      setVisibleCount(visibleCount + GALLERY_PAGE_SIZE);
    }
    return (
      <>
        <ul className="grid grid-cols-[repeat(auto-fill,minmax(13rem,1fr))] gap-x-4 gap-y-6">
          {themes.slice(0, visibleCount).map((entry) => (
            <ThemeCard
              key={entry.url}
              {...entryProps(entry)}
              focused={entry === focused}
              onOpen={() => setDetail(entry)}
            />
          ))}
        </ul>
        {themes.length > visibleCount && (
          <Button className="mx-auto mt-6 flex" onClick={showMore}>
            {t("themes.gallery.showMore", { count: themes.length - visibleCount })}
          </Button>
        )}
      </>
    );
  }

  // The body is keyed by the detail's URL, so switching between grid and detail builds a new
  // element and carries no scroll position over.
  return (
    <DialogOverlay onDismiss={onClose}>
      <DialogSheet className={detail ? "medium" : "widest"}>
        <DialogHead
          title={detail?.name ?? t("themes.gallery.title")}
          onClose={onClose}
          lead={
            detail && (
              <IconButton
                autoFocus
                icon={ArrowLeft}
                label={t("themes.gallery.backAriaLabel")}
                onClick={back}
              />
            )
          }
        />
        <p className="small quiet px-6 pb-2">
          {t(detail ? "themes.gallery.detailSubtitle" : "themes.gallery.subtitle")}
        </p>
        <div key={detail?.url} className="body">
          {detail ? <ThemeDetail {...entryProps(detail)} /> : list()}
        </div>
        {installError && (!detail || detail.url === installError.url) && (
          <footer>
            <Failure>{installError.error}</Failure>
          </footer>
        )}
      </DialogSheet>
    </DialogOverlay>
  );
}

function Failure({ children }: { children: string }) {
  return (
    <Notice variant="bad" className="flex-1 wrap-anywhere">
      {children}
    </Notice>
  );
}
