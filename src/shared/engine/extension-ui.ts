interface Request<Method extends string> {
  type: "extension_ui_request";
  id: string;
  method: Method;
}

interface Dialog<Method extends string> extends Request<Method> {
  title?: string;
  /** Milliseconds after which the engine settles the dialog itself. */
  timeout?: number;
}

/** A request that the engine waits on until it is answered. */
export type BlockingUiRequest =
  | (Dialog<"select"> & { options?: string[] })
  | (Dialog<"confirm"> & { message?: string })
  | (Dialog<"input"> & { placeholder?: string })
  | (Dialog<"editor"> & { prefill?: string });

export type NotifyUiRequest = Request<"notify"> & {
  message?: string;
  notifyType?: "info" | "warning" | "error";
};

export type ExtensionUiRequest =
  | BlockingUiRequest
  | NotifyUiRequest
  | (Request<"setStatus"> & { statusKey?: string; statusText?: string })
  | (Request<"setWidget"> & { widgetKey?: string; widgetLines?: string[] })
  | (Request<"open_url"> & { launchUrl?: string; url?: string })
  | (Request<"cancel"> & { targetId?: string })
  | Request<"setTitle">
  | Request<"set_editor_text">;

export type ExtensionUiResponse = { value: string } | { confirmed: boolean };

/** Held dialogs by workspace id; a workspace without any is absent. */
export type PendingPromptCounts = Record<string, number>;

const BLOCKING_UI_METHODS: ReadonlySet<string> = new Set(["select", "confirm", "input", "editor"]);

export function isBlockingUiRequest(event: { type: string; method?: string }): event is BlockingUiRequest {
  return event.type === "extension_ui_request" && BLOCKING_UI_METHODS.has(event.method ?? "");
}
