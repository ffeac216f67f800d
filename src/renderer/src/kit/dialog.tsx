import { Dialog } from "@base-ui/react/dialog";
import { noteOpenForm } from "@renderer/util/open-forms";
import { splitAtFences } from "@shared/util/fences";
import { EyeOff, X } from "lucide-react";
import {
  type ComponentProps,
  createContext,
  type KeyboardEvent,
  type MouseEvent,
  type ReactNode,
  useContext,
  useEffect,
  useId,
  useRef,
  useState,
} from "react";
import { useTranslation } from "react-i18next";
import { Button } from "./button";
import { cx } from "./class-names";
import { IconButton } from "./icon-button";
import { LongText } from "./long-text";
import { DIALOG_TOGGLE_LABEL, splitPromptText } from "./prompt-text";
import { showHidden } from "./show-hidden";
import { useEscape } from "./use-escape";
import { useFirstFocus } from "./use-first-focus";
import { useFocusBehind } from "./use-focus-behind";
import { type Unasked, useUnaskedCover } from "./use-unasked-cover";

interface DialogOverlayProps {
  /** Off the screen but alive: typed text survives. */
  hidden?: boolean;
  /** Escape, or a click on the backdrop. */
  onDismiss(): void;
  /** Near the top, for dialogs whose height changes while the user types. */
  top?: boolean;
  /** No blur, where the window behind is the preview. */
  clear?: boolean;
  /** It holds typed text: a click on the backdrop does nothing, and the view behind it stays. */
  firm?: boolean;
  /** The text that it holds would be lost: the user is asked before Escape, the cross or a `CloseButton` closes it. */
  unsaved?: boolean;
  /** Nobody asked for it, so it takes no answer that was on its way to something else when it opened. */
  unasked?: Unasked;
  /** A `DialogBox` or a `DialogSheet`. */
  children: ReactNode;
}

/** Asks about what would be lost, in a dialog that is `unsaved`. */
const AskFirst = createContext<(() => void) | undefined>(undefined);

/** Where the focus goes when the dialog closes: by default to what had it before. */
const FinalFocus = createContext<ReturnType<typeof useFocusBehind>>(true);

/** In a field, a space only parts two words. */
const isAnswering = ({ key, target }: KeyboardEvent) =>
  key === "Enter" || (key === " " && !(target instanceof Element && target.matches("input, textarea")));

/** At either end a guard hands the focus back a frame later. A Tab key that is held down would be past it by then. */
function keepTabInside(event: KeyboardEvent<HTMLElement>) {
  const isOnGuard = event.target instanceof Element && event.target.matches("[data-base-ui-focus-guard]");
  if (event.key === "Tab" && isOnGuard) event.preventDefault();
}

/** Modal while it is rendered: it keeps the focus inside and gives it back afterwards. */
export function DialogOverlay({
  hidden,
  onDismiss,
  top,
  clear,
  firm,
  unsaved,
  unasked,
  children,
}: DialogOverlayProps) {
  // A text selection dragged out of the box also ends in a click on the backdrop.
  const pressedInside = useRef(false);
  // The rest of a double click that opened the dialog must neither dismiss nor answer it, nor take its first focus away.
  const sawFirstPress = useRef(false);
  // Nor must a key that has been held down since then, or since before its presses counted.
  const mayRepeatKey = useRef(false);
  const { cover, ignoresKeys, waits } = useUnaskedCover(unasked, hidden);
  const focusBehind = useFocusBehind(!hidden && !waits);
  const canHide = hidden !== undefined;
  const [isAsking, setAsking] = useState(false);
  useEscape(() => {
    if (unsaved) setAsking(true);
    else if (canHide || !ignoresKeys) onDismiss();
  }, !hidden && !waits);
  useEffect(() => (firm && !hidden ? noteOpenForm() : undefined), [firm, hidden]);
  if (waits) return null;

  function ignoreRest(event: MouseEvent) {
    if (event.detail <= 1 || sawFirstPress.current) return;
    event.preventDefault();
    event.stopPropagation();
  }

  return (
    <Dialog.Root open={!hidden} disablePointerDismissal>
      <Dialog.Portal keepMounted>
        <Dialog.Viewport
          className={cx("scrim", top && "top", clear && "clear")}
          hidden={hidden}
          onKeyDown={keepTabInside}
          onKeyDownCapture={(event) => {
            if (!event.repeat) {
              mayRepeatKey.current = !ignoresKeys;
              // The first press of a later double click may only close a list.
              sawFirstPress.current = true;
            }
            if (mayRepeatKey.current || !isAnswering(event)) return;
            event.preventDefault();
            event.stopPropagation();
          }}
          onMouseDownCapture={(event) => {
            if (event.detail <= 1) sawFirstPress.current = true;
            ignoreRest(event);
          }}
          onClickCapture={ignoreRest}
          onMouseDown={(event) => {
            pressedInside.current = event.target !== event.currentTarget;
            if (!pressedInside.current) event.preventDefault();
          }}
          onClick={(event) => {
            // The second click of a double click was aimed at the button that opened the dialog.
            if (event.detail > 1) return;
            if (event.target === event.currentTarget && !pressedInside.current && !firm) onDismiss();
          }}
        >
          <FinalFocus value={focusBehind}>
            <AskFirst value={unsaved ? () => setAsking(true) : undefined}>{children}</AskFirst>
          </FinalFocus>
          {cover}
          {isAsking && <DiscardQuestion onKeep={() => setAsking(false)} onDiscard={onDismiss} />}
        </Dialog.Viewport>
      </Dialog.Portal>
    </Dialog.Root>
  );
}

interface DiscardQuestionProps {
  onKeep(): void;
  onDiscard(): void;
}

function DiscardQuestion({ onKeep, onDiscard }: DiscardQuestionProps) {
  const { t } = useTranslation();
  const actions = (
    <>
      <Button data-autofocus onClick={onKeep}>
        {t("editorGuard.keepEditing")}
      </Button>
      <Button variant="danger" onClick={onDiscard}>
        {t("editorGuard.discardButton")}
      </Button>
    </>
  );
  return (
    <DialogOverlay onDismiss={onKeep}>
      <DialogBox role="alertdialog" prompt={t("editorGuard.title")} onCancel={onKeep} actions={actions}>
        <PromptBody text={t("editorGuard.discard")} />
      </DialogBox>
    </DialogOverlay>
  );
}

interface CloseButtonProps extends Omit<ComponentProps<typeof Button>, "onClick"> {
  onClose(): void;
}

export function CloseButton({ onClose, ...rest }: CloseButtonProps) {
  const close = useContext(AskFirst) ?? onClose;
  return <Button {...rest} onClick={() => close()} />;
}

interface DialogSheetProps extends Omit<ComponentProps<"div">, "ref"> {
  /** False when the focus must not go back to where it was. */
  finalFocus?: boolean;
}

/** The bare sheet, for a layout of your own; name it with `aria-label`. Mark the first focus with `data-autofocus`. */
export function DialogSheet({ className, ...rest }: DialogSheetProps) {
  return (
    <Dialog.Popup
      className={cx("dialog", className)}
      aria-modal
      finalFocus={useContext(FinalFocus)}
      {...useFirstFocus()}
      {...rest}
    />
  );
}

interface DialogHeadProps {
  title: string;
  /** Quiet words above the title: the workspace it is about. */
  eyebrow?: string;
  onClose(): void;
  closeLabel?: string;
  /** Disables the button that closes. */
  locked?: boolean;
  /** Before the title: a way back. */
  lead?: ReactNode;
  /** Buttons beside the one that closes. */
  children?: ReactNode;
}

/** The first child of a `DialogSheet`, which takes its name from it. */
export function DialogHead({ title, eyebrow, onClose, closeLabel, locked, lead, children }: DialogHeadProps) {
  const { t } = useTranslation();
  const close = useContext(AskFirst) ?? onClose;
  return (
    <header>
      {lead}
      <div className="titles">
        {eyebrow && <p className="small quiet">{eyebrow}</p>}
        <Dialog.Title className="title">{showHidden(title)}</Dialog.Title>
      </div>
      {children}
      <IconButton
        icon={X}
        label={closeLabel ?? t("common.close")}
        disabled={locked}
        onClick={() => close()}
      />
    </header>
  );
}

interface DialogBoxProps {
  /** Its first line is the heading, the rest opens the body. */
  prompt: string;
  onCancel(): void;
  onHide?(): void;
  wide?: boolean;
  role?: "dialog" | "alertdialog";
  /** The buttons at the foot, the main one last. */
  actions?: ReactNode;
  children?: ReactNode;
}

/** Heading, scrolling body and buttons. Mark the first focus with `data-autofocus`. */
export function DialogBox({
  prompt,
  onCancel,
  onHide,
  wide,
  role = "dialog",
  actions,
  children,
}: DialogBoxProps) {
  const { t } = useTranslation();
  const { heading, body } = splitPromptText(prompt);
  const bodyId = useId();
  const hideLabel = t("chat.extensionUi.hideForNowWithShortcut", { shortcut: DIALOG_TOGGLE_LABEL });

  return (
    <DialogSheet className={cx(wide && "wide")} role={role} aria-describedby={bodyId}>
      <DialogHead title={heading} onClose={onCancel} closeLabel={t("common.cancel")}>
        {onHide && <IconButton icon={EyeOff} label={hideLabel} onClick={() => onHide()} />}
      </DialogHead>
      <div className="body" id={bodyId}>
        {body && <PromptBody text={body} />}
        {children}
      </div>
      {actions && <footer>{actions}</footer>}
    </DialogSheet>
  );
}

/** What is fenced in the text is drawn as code, apart from the question's own words. */
export function PromptBody({ text }: { text: string }) {
  return splitAtFences(text).map((piece, index) =>
    index % 2 === 0 ? (
      piece.trim() && (
        <p key={index} className="prompt">
          {showHidden(piece.trim())}
        </p>
      )
    ) : (
      <pre key={index} className="prompt code" dir="ltr">
        <LongText>{showHidden(piece, { code: true })}</LongText>
      </pre>
    ),
  );
}
