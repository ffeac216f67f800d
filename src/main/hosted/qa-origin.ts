import { X509Certificate } from "node:crypto";
import { readFileSync } from "node:fs";
import { basename, isAbsolute } from "node:path";
import { sha256 } from "@main/util/digest";
import { hostedServiceOrigin } from "@main/util/outside-addresses";

const QA_SWITCH = "--morlex-alpha15-qa";
const QA_PROFILE_PREFIX = "alpha15-qa-";

/** The build writes these into the program (scripts/bundles.mjs). Without them the switch is always refused. */
const qaBuild = () => ({
  origin: process.env.ORU_BUILD_QA_ORIGIN ?? "",
  accessCode: process.env.ORU_BUILD_QA_ACCESS_CODE ?? "",
  caSha256: process.env.ORU_BUILD_QA_CA_SHA256 ?? "",
});

function readCertificate(path: string): { bytes: Buffer; certificate: X509Certificate } {
  try {
    const bytes = readFileSync(path);
    return { bytes, certificate: new X509Certificate(bytes) };
  } catch (cause) {
    throw new Error("Alpha.15 QA CA is unreadable or invalid", { cause });
  }
}

/**
 * Where this run of the application signs in: the production service, or that of the testers when a packaged build is
 * started with their switch, a profile of its own and their certificate authority.
 */
export function alpha15OnboardingOrigin(
  args: string[],
  env: NodeJS.ProcessEnv,
  isPackaged: boolean,
  now = Date.now(),
): string {
  const options = args.filter((arg) => arg.startsWith(QA_SWITCH));
  if (!options.length) return hostedServiceOrigin();

  const { origin, accessCode, caSha256 } = qaBuild();
  const isAccepted =
    isPackaged && origin && accessCode && options.length === 1 && options[0] === `${QA_SWITCH}=${accessCode}`;
  if (!isAccepted) throw new Error("Invalid alpha.15 QA launch option");

  const profile = env.ORU_DESKTOP_USER_DATA_DIR ?? "";
  if (!isAbsolute(profile) || !basename(profile).startsWith(QA_PROFILE_PREFIX)) {
    throw new Error("Alpha.15 QA launch requires an isolated absolute profile");
  }
  const caPath = env.NODE_EXTRA_CA_CERTS ?? "";
  if (!isAbsolute(caPath)) throw new Error("Alpha.15 QA CA path is missing");

  const { bytes, certificate } = readCertificate(caPath);
  const { ca, validFrom, validTo } = certificate;
  const isPinned = sha256(bytes) === caSha256;
  if (!isPinned || !ca || now < Date.parse(validFrom) || now >= Date.parse(validTo)) {
    throw new Error("Alpha.15 QA CA does not match the pinned, valid certificate");
  }
  return origin;
}
