/**
 * Tells whether one version string ranks above another. Each is parsed into three numbers and a
 * prerelease tag; the numbers decide first, and the tags are compared piece by piece only when the
 * numbers tie.
 */
interface ParsedVersion {
  core: [major: number, minor: number, patch: number];
  /** Empty for a release. */
  pre: string;
}

const NUMERIC_IDENTIFIER = /^\d+$/;

const leadingNumber = (piece = "") => Number(/^\d+/.exec(piece)?.[0] ?? 0);

/** Lenient: whatever strays from Semantic Versioning reads as 0 or is ignored. */
function parseVersion(version: string): ParsedVersion {
  const [core = "", pre = ""] = version.replace(/^v/, "").trim().split("-");
  const [major, minor, patch] = core.split(".");
  return { core: [leadingNumber(major), leadingNumber(minor), leadingNumber(patch)], pre };
}

function compareIdentifiers(a: string, b: string): number {
  const aIsNumber = NUMERIC_IDENTIFIER.test(a);
  const bIsNumber = NUMERIC_IDENTIFIER.test(b);
  // As text "10" would sort before "9"; as numbers, beta.10 beats beta.9.
  if (aIsNumber && bIsNumber) return Number(a) - Number(b);
  if (aIsNumber !== bIsNumber) return aIsNumber ? -1 : 1;
  return a > b ? 1 : -1;
}

/** Positive when tag `a` ranks above tag `b`. */
function comparePrerelease(a: string, b: string): number {
  const left = a.split(".");
  const right = b.split(".");
  for (const [index, identifier] of left.entries()) {
    const other = right[index];
    if (other !== undefined && other !== identifier) return compareIdentifiers(identifier, other);
  }
  // Every shared piece matched, so the longer tag wins: "beta.1" against "beta" gives 2 - 1.
  return left.length - right.length;
}

export function isNewerVersion(latest: string, current: string): boolean {
  const a = parseVersion(latest);
  const b = parseVersion(current);
  const coreDifference = a.core[0] - b.core[0] || a.core[1] - b.core[1] || a.core[2] - b.core[2];
  if (coreDifference !== 0) return coreDifference > 0;
  // With equal numbers nothing outranks a release, so 2.0.0-beta and 2.0.0 are both not newer than
  // 2.0.0.
  if (b.pre === "") return false;
  return a.pre === "" || comparePrerelease(a.pre, b.pre) > 0;
}
