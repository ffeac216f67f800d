import {
  type LucideIcon,
  Mail,
  MessageCircle,
  MessageSquareText,
  MessagesSquare,
  Mic,
  Phone,
  Smartphone,
} from "lucide-react";

const BY_NAME: Record<string, LucideIcon> = {
  gmail: Mail,
  email: Mail,
  phone: Phone,
  call: Phone,
  whatsapp_call: Phone,
  voice_memo: Mic,
  imessage: MessageSquareText,
  rcs: MessagesSquare,
  sms: Smartphone,
};

/** By the exact name of a channel, as a person's activity gives it. */
export function channelIcon(channel: string): LucideIcon {
  return (Object.hasOwn(BY_NAME, channel) && BY_NAME[channel]) || MessageCircle;
}

/** By part of a channel's name, as the lists of what needs attention give it. */
export function sourceIcon(channel: string): LucideIcon {
  if (channel.includes("mail")) return Mail;
  if (channel.includes("memo")) return Mic;
  return channel.includes("call") ? Phone : MessageCircle;
}

/** By the key of a source in the list of conversations. */
export function sourceKeyIcon(key: string): LucideIcon {
  if (key.startsWith("email:")) return Mail;
  if (key === "messages") return MessagesSquare;
  if (key.includes("call")) return Phone;
  return key.includes("memo") ? Mic : MessageCircle;
}
