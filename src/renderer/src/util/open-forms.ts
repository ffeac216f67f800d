import { createEmitter, type Unsubscribe } from "@shared/util/emitter";

const closed = createEmitter();
let openForms = 0;

/** While one is open, what it was opened on has to stay: its view would take it along, with all that the user typed. */
export const isFormOpen = () => openForms > 0;

/** Calls back whenever the last form on screen has closed. */
export const onFormsClosed = closed.on;

/** Counts a modal form as open until the returned function is called. */
export function noteOpenForm(): Unsubscribe {
  openForms++;
  return () => {
    openForms--;
    if (!isFormOpen()) closed.emit();
  };
}

const typed = createEmitter<[boolean]>();
let typedForms = 0;

/** Calls back with whether a form on screen holds what the user typed. */
export const onFormsTyped = typed.on;

/** Counts a form as holding typed text until the returned function is called. */
export function noteTypedForm(): Unsubscribe {
  typed.emit(++typedForms > 0);
  return () => typed.emit(--typedForms > 0);
}

/** What a quit asks about although the window doesn't take it along. */
type AskedAbout = "groceries" | "form";

const discarded = createEmitter<[AskedAbout]>();

/** Calls back when the user has given up what they were asked about. */
export const onDiscarded = discarded.on;

export const tellDiscarded = discarded.emit;

/** For a control of our own, where a choice changes no field of the browser's: the form around it then counts as typed. */
export function tellInput(control: Element | null): void {
  control?.dispatchEvent(new Event("input", { bubbles: true }));
}
