import type { PreviewTarget } from "@renderer/store/interface/preview-slice";
import { useChatVisible } from "@renderer/store/interface/visibility";
import { useEffect, useRef, useState } from "react";
import { subscribeDisk } from "../subscribe-disk";
import { createOpenDocument, type OpenDocument } from "./open-document";

/** The file of the first target, kept in step with the disk while it can be seen. */
export function useOpenDocument(target: PreviewTarget): OpenDocument {
  const [file] = useState(() => createOpenDocument(target));
  const loadedFor = useRef(target);
  const chatVisible = useChatVisible();

  useEffect(() => {
    void file.load();
    return file.close;
  }, [file]);

  // Choosing the open file again keeps its edits, but gives one that couldn't be read another try.
  useEffect(() => {
    if (target !== loadedFor.current && file.store.getState().status === "unreadable") void file.load();
  }, [file, target]);

  useEffect(() => {
    if (!chatVisible) return;
    void file.follow();
    const unsubscribe = subscribeDisk(file.follow);
    // Without the file tree beside the chat, nothing watches the folder in which the agent works.
    const stopAgentEvents = oruDesktop.onEvent(({ type }) => {
      if (type === "tool_execution_end") void file.follow();
    });
    return () => {
      unsubscribe();
      stopAgentEvents();
    };
  }, [file, chatVisible]);

  return file;
}
