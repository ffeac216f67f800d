/** "task" is the first message of a task. */
export type Withdrawable = "start" | "message" | "task";
/** The last things done to a tab's engine and its session file. */
export type Final = "close" | "delete";
type StepKind = Withdrawable | Final;

interface Step {
  kind: StepKind;
  done: Promise<unknown>;
  run(interrupted: AbortSignal): Promise<void>;
  withdraw(): void;
}

const isMessage = ({ kind }: Step) => kind === "message" || kind === "task";

/**
 * The order in which things happen to one tab: one step at a time, in the order asked for, except that a start
 * goes ahead of the messages, which need its engine. The path never waits for a step that has lost its place at
 * the head: that step's signal is aborted, and it runs from its beginning if it gets there again.
 */
export class CommandPath {
  private steps: Step[] = [];
  private current: { step: Step; attempt: AbortController } | null = null;

  get isEmpty(): boolean {
    return this.steps.length === 0;
  }

  /** The outcome of the first step of this kind that is still on the path. */
  pending(kind: StepKind): Promise<unknown> | undefined {
    return this.steps.find((step) => step.kind === kind)?.done;
  }

  /**
   * `work` holds the path; after each of its waits it must check its signal before it changes anything.
   * `commit` follows exactly once, in the moment the step leaves, so nothing can come between the two; the path
   * doesn't wait for what it returns. Undefined is the outcome of a step that was withdrawn.
   */
  add<Result>(
    kind: StepKind,
    work: (interrupted: AbortSignal) => Promise<unknown>,
    commit?: () => Promise<Result>,
  ): Promise<Result | undefined> {
    let settle!: (outcome?: Promise<Result>) => void;
    const done = new Promise<Result | undefined>((resolve) => {
      settle = resolve;
    });
    const run = async (interrupted: AbortSignal) => {
      const conclude = await work(interrupted).then(
        () => commit,
        (error) => () => Promise.reject(error),
      );
      if (interrupted.aborted) return;
      this.steps.shift();
      settle(conclude?.());
      this.advance();
    };

    const firstMessage = this.steps.findIndex(isMessage);
    const place = kind === "start" && firstMessage >= 0 ? firstMessage : this.steps.length;
    this.steps.splice(place, 0, { kind, done, run, withdraw: () => settle() });
    this.advance();
    return done;
  }

  /** Adds a step that nothing withdraws, repeats or gets ahead of. */
  finish<Result>(kind: Final, work: () => Promise<Result>): Promise<Result> {
    let outcome!: Promise<Result>;
    const begin = () => {
      outcome = work();
      return outcome;
    };
    return this.add(kind, begin).then(() => outcome);
  }

  /** Takes the steps of these kinds off the path, also the one at work. True when there were any. */
  withdraw(...kinds: Withdrawable[]): boolean {
    const withdrawn = this.steps.filter(({ kind }) => kinds.some((wanted) => wanted === kind));
    this.steps = this.steps.filter((step) => !withdrawn.includes(step));
    for (const step of withdrawn) step.withdraw();
    this.advance();
    return withdrawn.length > 0;
  }

  /** Has the step at work begin again, if it is of this kind. */
  repeat(kind: Withdrawable): void {
    if (this.current?.step.kind === kind) this.begin(this.current.step);
  }

  private advance(): void {
    const [head] = this.steps;
    if (head !== this.current?.step) this.begin(head);
  }

  private begin(step: Step | undefined): void {
    this.current?.attempt.abort();
    const attempt = new AbortController();
    this.current = step ? { step, attempt } : null;
    void step?.run(attempt.signal);
  }
}
