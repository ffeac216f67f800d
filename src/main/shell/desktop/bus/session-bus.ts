import { type EventEmitter, once } from "node:events";
import { Message, MessageType, sessionBus } from "@jellybrick/dbus-next";
import { BUS_TIMEOUT_MS } from "../limits";

/** A service whose bus name is also the name of its interface, as with all that we talk to. */
export interface Service {
  name: string;
  path: string;
}

export interface Method {
  /** The signature of the answer. */
  returns?: string;
  // biome-ignore lint/suspicious/noExplicitAny: the bus has checked the arguments against the caller's signature
  run(...args: any[]): unknown[] | undefined;
}

export const BUS_DAEMON: Service = { name: "org.freedesktop.DBus", path: "/org/freedesktop/DBus" };

export type SessionBus = Awaited<ReturnType<typeof connectSessionBus>>;

/** The library waits for ever when a peer or the bus itself goes silent. */
function inTime<Result>(work: Promise<Result>): Promise<Result> {
  return new Promise((resolve, reject) => {
    const timer = setTimeout(() => reject(new Error("The session bus did not answer")), BUS_TIMEOUT_MS);
    work.then(resolve, reject).finally(() => clearTimeout(timer));
  });
}

function replyTo(message: Message, { returns, run }: Method): Message {
  const body = run(...message.body);
  // Panels ask for properties that an item need not have, and wait until they are told so.
  return body?.includes(undefined)
    ? Message.newError(message, "org.freedesktop.DBus.Error.UnknownProperty", "No such property")
    : Message.newMethodReturn(message, returns, body);
}

/** A connection of one's own, whose end undoes all it listens to and serves; rejects when there is no session bus. */
export async function connectSessionBus() {
  const bus = sessionBus();
  // A connection that breaks later shows as calls that time out.
  (bus as EventEmitter).on("error", () => {});
  await inTime(once(bus, "connect"));

  async function call({ name, path }: Service, member: string, signature = "", body: unknown[] = []) {
    const message = new Message({ destination: name, path, interface: name, member, signature, body });
    return (await inTime(bus.call(message)))?.body ?? [];
  }

  return {
    name: bus.name,
    call,
    close: () => bus.disconnect(),

    async listen({ name }: Service, member: string, listener: (body: unknown[]) => void): Promise<void> {
      bus.on("message", (message) => {
        if (message.type !== MessageType.SIGNAL) return;
        if (message.interface === name && message.member === member) listener(message.body);
      });
      await call(BUS_DAEMON, "AddMatch", "s", [`type='signal',sender='${name}',member='${member}'`]);
    },

    emit({ name, path }: Service, member: string, signature: string, body: unknown[]): void {
      bus.send(Message.newSignal(path, name, member, signature, body));
    },

    /** Answers calls to an object of ours. */
    serve({ path }: Service, methods: Record<string, Method>): void {
      const table = new Map(Object.entries(methods));
      const answer = (message: Message) => {
        const method = message.path === path && table.get(message.member ?? "");
        if (method) bus.send(replyTo(message, method));
        return Boolean(method);
      };
      bus.addMethodHandler(answer);
    },
  };
}
