type Field = Pick<HTMLTextAreaElement, "value" | "selectionStart" | "selectionEnd">;

const NOT_RECALLING = -1;

/** A recalled prompt is not the user's draft; the text it displaced is. */
function composerDraftText(fieldText: string, historyIndex: number, stashedDraft: string): string {
  return historyIndex === NOT_RECALLING ? fieldText : stashedDraft;
}

/** Walks through earlier prompts with the arrow keys. Each step gives the text to show, or null to let the caret move. */
export class PromptRecall {
  #index = NOT_RECALLING;
  #stash = "";

  older({ value, selectionStart, selectionEnd }: Field, history: readonly string[]): string | null {
    const onFirstLine = !value.slice(0, selectionStart).includes("\n");
    if (selectionStart !== selectionEnd || !onFirstLine || history.length === 0) return null;
    this.#stash = this.draftText(value);
    const from = this.#index === NOT_RECALLING ? history.length : Math.min(this.#index, history.length);
    this.#index = Math.max(0, from - 1);
    return history[this.#index] ?? null;
  }

  newer({ value, selectionStart, selectionEnd }: Field, history: readonly string[]): string | null {
    const onLastLine = !value.includes("\n", selectionEnd);
    if (selectionStart !== selectionEnd || !onLastLine || this.#index === NOT_RECALLING) return null;
    const prompt = history[this.#index + 1];
    this.#index = prompt === undefined ? NOT_RECALLING : this.#index + 1;
    return prompt ?? this.#stash;
  }

  /** What the field shows is the user's own text from now on. */
  end(): void {
    this.#index = NOT_RECALLING;
  }

  draftText(fieldText: string): string {
    return composerDraftText(fieldText, this.#index, this.#stash);
  }
}
