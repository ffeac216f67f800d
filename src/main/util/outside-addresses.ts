import { MORLEX_ORIGIN, MORLEX_ORU_APP_ID } from "@shared/app/product-name";
import { defaultUrl as NPM_REGISTRY_URL } from "registry-url";
import { IS_PACKAGED } from "./installation";

/**
 * Every outside service that the host calls: the variable that overrides its address, and the default.
 * Where the address is a matter of the distribution, the default is a reserved name that never resolves.
 */
const OUTSIDE_ADDRESSES = {
  releaseFeed: ["MORLEX_DESKTOP_LATEST_URL", `${MORLEX_ORIGIN}/api/desktop/latest`],
  packageCatalog: ["ORU_DESKTOP_CATALOG_URL", "https://catalog.oru.invalid/packages"],
  themeGallery: ["ORU_DESKTOP_THEME_GALLERY_URL", "https://themes.oru.invalid/oru-desktop-themes"],
  packageRegistry: ["ORU_DESKTOP_PACKAGE_REGISTRY_URL", NPM_REGISTRY_URL],
  packagePages: ["ORU_DESKTOP_PACKAGE_PAGES_URL", "https://www.npmjs.com/package"],
  speechModelHub: ["ORU_DESKTOP_SPEECH_HUB_URL", "https://huggingface.co"],
  transcription: ["ORU_DESKTOP_TRANSCRIPTION_URL", "https://api.openai.com/v1/audio/transcriptions"],
  typeSafeService: ["ORU_DESKTOP_TYPESAFE_URL", "https://api.typesafe.invalid/v1"],
  typeSafeSkills: ["ORU_DESKTOP_TYPESAFE_SKILLS_URL", "https://raw.typesafe.invalid/typesafe-ai/skills"],
  typeSafeConsole: ["ORU_DESKTOP_TYPESAFE_CONSOLE_URL", "https://console.typesafe.invalid"],
  typeSafeDocs: ["ORU_DESKTOP_TYPESAFE_DOCS_URL", "https://docs.typesafe.invalid"],
} as const;

/** A variable set to nothing counts: the service then is nowhere. */
export function outsideAddress(service: keyof typeof OUTSIDE_ADDRESSES): string {
  const [variable, fallback] = OUTSIDE_ADDRESSES[service];
  return process.env[variable] ?? fallback;
}

/** The hosted service. A packaged copy never listens to the variable, which would send its sign-in elsewhere. */
export const hostedServiceOrigin = (): string =>
  (!IS_PACKAGED && process.env.ORU_DESKTOP_MORLEX_ORIGIN) || MORLEX_ORIGIN;

/** This very computer, as an address names it. What goes there needs no encryption. */
export const LOOPBACK_HOSTS = ["localhost", "127.0.0.1", "[::1]"];

/** How the tokens of the hosted service begin. */
export const HOSTED_TOKEN_PREFIXES = { access: "mxa", refresh: "mxr" } as const;

/** The owner's own mail addresses, by the profile of the communications index; empty until they are configured. */
export const mailboxAddress = (profile: "personal" | "work" | "family"): string =>
  process.env[`ORU_DESKTOP_${profile.toUpperCase()}_MAILBOX`] ?? "";

/** Begins whatever is signed for a shared conversation; the hosted service checks for the same 22 characters. */
export const SHARE_SIGNING_TAG = "morlex-comms-shares/v1";

/** Under this name the user keeps the assistant's keys in the Keychain of macOS. */
export const KEYCHAIN_SERVICE = `${MORLEX_ORU_APP_ID}.credentials`;
