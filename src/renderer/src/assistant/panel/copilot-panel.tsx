import { useCopilotStore } from "@renderer/content/copilot-store";
import { Button } from "@renderer/kit/button";
import { IconButton } from "@renderer/kit/icon-button";
import { Notice } from "@renderer/kit/notice";
import { SideHead } from "@renderer/kit/side-head";
import { useEscape } from "@renderer/kit/use-escape";
import { AGENT_LABEL } from "@shared/permissions/permission-gate";
import { ArrowLeft, Bookmark, Info, X } from "lucide-react";
import { useRef, useState } from "react";
import { useTranslation } from "react-i18next";
import { useCopilotSurface } from "../copilot-surface";
import picture from "../sefa.png";
import { ContextStrip } from "./context-strip";
import { ConversationView } from "./conversation-view";
import { CopilotComposer } from "./copilot-composer";
import { DamagedFile } from "./damaged-file";
import { DetailsView } from "./details-view";
import { MemoryView } from "./memory-view";
import { keepFocusInside, usePanelFocus } from "./panel-focus";
import { joined, useCopilot } from "./use-copilot";
import { useGivingWay } from "./use-giving-way";

type PanelView = "conversation" | "memory" | "details";

interface CopilotPanelProps {
  /** It lies over the page, which can't be used meanwhile. */
  compact: boolean;
  onClose(): void;
}

/** Stays mounted while the panel is closed, and then draws nothing. */
export function CopilotPanel({ compact, onClose }: CopilotPanelProps) {
  const { t } = useTranslation();
  const open = useCopilotStore((state) => state.open);
  const surface = useCopilotSurface();
  const [view, setView] = useState<PanelView>("conversation");
  const panel = useRef<HTMLDivElement>(null);
  const composer = useRef<HTMLTextAreaElement>(null);
  const copilot = useCopilot(open, surface, (fromAnywhere) => {
    const { activeElement } = document;
    // A reply can come while the user writes somewhere else.
    const isFree = activeElement === document.body || panel.current?.contains(activeElement);
    if (fromAnywhere || isFree) composer.current?.focus();
  });
  const { busy, error, hasConnectionIssue, sharing } = copilot;

  usePanelFocus(open, panel, composer);
  useGivingWay(compact && open && !busy && copilot.voice.state !== "transcribing");
  useEscape(() => {
    if (view === "conversation") return onClose();
    panel.current?.querySelector<HTMLElement>("header [aria-pressed=true]")?.focus();
    setView("conversation");
  }, open);

  if (!open) return null;

  const toggle = (wanted: PanelView) => ({
    size: "short" as const,
    "aria-pressed": view === wanted,
    onClick: () => setView(view === wanted ? "conversation" : wanted),
  });

  function startWith(text: string) {
    copilot.setDraft((typed) => (typed.includes(text) ? typed : joined(typed, text)));
    composer.current?.focus();
  }

  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: the key only moves the focus among the controls inside
    <div
      ref={panel}
      className="flex min-h-0 flex-1 flex-col"
      onKeyDown={compact ? keepFocusInside : undefined}
    >
      <SideHead lead={<img src={picture} alt="" className="mr-1 size-6" />} title={AGENT_LABEL}>
        <IconButton icon={Bookmark} className="end" label={t("sefa.memory")} {...toggle("memory")} />
        <IconButton
          icon={Info}
          label={t(hasConnectionIssue ? "sefa.detailsAttention" : "sefa.details")}
          {...toggle("details")}
        >
          {hasConnectionIssue && <span className="absolute top-1 right-1 size-1.5 rounded-full bg-warn" />}
        </IconButton>
        <IconButton icon={X} size="short" label={t("sefa.close")} onClick={() => onClose()} />
      </SideHead>
      <ContextStrip surface={surface} sharing={sharing} onToggle={copilot.toggleSharing} />
      {view !== "conversation" && (
        <Button
          variant="bare"
          size="short"
          icon={ArrowLeft}
          className="mx-2 mt-2 self-start"
          onClick={() => setView("conversation")}
        >
          {t("sefa.conversation")}
        </Button>
      )}
      {view === "conversation" && <ConversationView copilot={copilot} onStart={startWith} />}
      {view === "memory" && <MemoryView copilot={copilot} />}
      {view === "details" && <DetailsView copilot={copilot} surface={surface} />}
      {error && (
        <Notice variant="bad" className="mx-3 mb-3">
          {t(`sefa.errors.${error}`)}
        </Notice>
      )}
      {error === "storage" && <DamagedFile onSetAside={copilot.setFileAside} />}
      {view === "conversation" && <CopilotComposer copilot={copilot} field={composer} />}
    </div>
  );
}
