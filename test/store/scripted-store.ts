import { createAppStore } from "@renderer/store/create-app-store";
import type { OruDesktop } from "@shared/bridge/oru-desktop";
import type { AgentEvent } from "@shared/engine/events";
import { chatOf, fakeEnvironment } from "./page";

type Script = { [Group in keyof OruDesktop]?: Partial<OruDesktop[Group]> };

const refuse = () => Promise.reject(new Error("Not scripted"));

/** A store whose host is a script, for orders of events that a real engine cannot be made to keep. Other calls fail. */
export function scriptedStore(script: Script = {}) {
  const group = (name: keyof Script) =>
    new Proxy({}, { get: (_, member) => Reflect.get(script[name] ?? {}, member) ?? refuse });
  const bridge = new Proxy({} as OruDesktop, { get: (_, name: keyof Script) => group(name) });
  const store = createAppStore(bridge, fakeEnvironment());
  return {
    store,
    state: store.getState,
    chat: () => chatOf(store),
    emit: (...events: AgentEvent[]) => events.forEach(store.getState().handleOruEvent),
  };
}

/** A call that the test answers by hand, each time it was made. */
export function heldCall<Reply>() {
  const waiting: { resolve(reply: Reply): void; reject(error: Error): void }[] = [];
  return {
    call: () => new Promise<Reply>((resolve, reject) => waiting.push({ resolve, reject })),
    waiting,
    async answer(index: number, reply: Reply) {
      waiting[index]!.resolve(reply);
      await new Promise((settled) => setImmediate(settled));
    },
  };
}
