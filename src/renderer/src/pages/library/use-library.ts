import { useCall } from "@renderer/util/use-call";
import { useLiveRead } from "@renderer/util/use-live-read";
import type { IpcResult } from "@shared/ipc/ipc-result";
import { contentReply } from "../content-reply";

/** The pages and files of every store, and the one way to change them from a list. */
export function useLibrary() {
  const read = useLiveRead({
    key: "library",
    read: () => contentReply(() => oruDesktop.content.library()),
    subscribe: (listener) => oruDesktop.content.onChanged(() => listener("content")),
    keepsValue: () => true,
  });
  const { busy, error, call, reset } = useCall();

  return {
    library: read.value,
    busy,
    /** The code of the last failure. */
    error: error ?? read.error,
    forgetError: reset,
    refresh: read.refresh,
    /** Answers nothing while another change runs. Whatever comes of it, the list is read again. */
    change: <Value>(action: () => Promise<IpcResult<Value>>) =>
      call(async () => {
        const reply = await contentReply(action);
        await read.refresh();
        return reply;
      }),
  };
}

export type Library = ReturnType<typeof useLibrary>;
