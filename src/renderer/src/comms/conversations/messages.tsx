/*
 * Lists a conversation's messages as mails or chat messages and tells useReadingPosition which one
 * to land on and whether it is drawn yet.
 */
import { useStore } from "zustand";
import type { requestComms } from "../request";
import { ChatMessage } from "./chat-message";
import { beginsDay, type Feed } from "./feed";
import { MailMessage } from "./mail-message";
import { useReadingPosition } from "./use-reading-position";

interface MessagesProps {
  reader: Feed;
  name: string;
  isMail: boolean;
  /** Absent where no reply may be written. */
  request: typeof requestComms | undefined;
}

export function Messages({ reader, isMail, ...rest }: MessagesProps) {
  const messages = useStore(reader.store, (state) => state.messages);
  const landing = useStore(reader.store, (state) => state.landing);
  // For mail, "in" tests the key and not the value: a mail that failed to load is stored as null
  // and still counts as drawn, so landing doesn't wait for it.
  const isDrawn = useStore(reader.store, ({ mails }) => landing !== "" && (!isMail || landing in mails));
  // The index is -1 when the landing message isn't in the list.
  const list = useReadingPosition(
    messages,
    messages.findIndex(({ id }) => id === landing),
    isDrawn,
  );
  return (
    <ul ref={list}>
      {messages.map((message, index) =>
        isMail ? (
          <MailMessage key={message.id || index} message={message} reader={reader} {...rest} />
        ) : (
          <ChatMessage
            key={message.id || index}
            message={message}
            reader={reader}
            isNewDay={beginsDay(message, messages[index - 1])}
          />
        ),
      )}
    </ul>
  );
}
