import { PHONE_MESSAGE_CHANNELS } from "./contact-points";

export const PROVIDERS = ["whatsapp", "email", "imessage"] as const;
export type Provider = (typeof PROVIDERS)[number];

interface ProviderRules {
  /** The index's names for it. */
  channels: string[];
  chatId: RegExp;
  /** Whether a source of the index is the one that these conversations come from. */
  isSource(source: string): boolean;
  /** Said of the source while the index says nothing. */
  coverageNote: string;
}

const INDEXED_CHAT = /^[\w:.@+-]{1,320}$/;
const PARTIAL_INDEX = "Private local index; source coverage may be incomplete.";

export const PROVIDER_RULES: Record<Provider, ProviderRules> = {
  whatsapp: {
    channels: ["whatsapp"],
    // Groups only: a chat between two people has another ending.
    chatId: /^whatsapp:\d+@g\.us$/,
    isSource: (source) => source === "whatsapp:wacli",
    coverageNote: "Linked-device local index; full phone history is unverified.",
  },
  email: {
    channels: ["email"],
    chatId: INDEXED_CHAT,
    isSource: (source) => source.startsWith("gmail:"),
    coverageNote: PARTIAL_INDEX,
  },
  imessage: {
    channels: PHONE_MESSAGE_CHANNELS,
    chatId: INDEXED_CHAT,
    isSource: (source) => source === "messages:local",
    coverageNote: PARTIAL_INDEX,
  },
};

export const providerOf = (channel: string): Provider | undefined =>
  PROVIDERS.find((provider) => PROVIDER_RULES[provider].channels.includes(channel));
