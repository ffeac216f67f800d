/** What the user came for; it decides what the browser shows first. */
export interface SignInOptions {
  intent?: "sign-in" | "create";
  invitationToken?: string;
}

/** A sign-in that waits for the user's approval in the browser. */
export interface DeviceAuthorization {
  /** Such as "ABCD-2345", for a user whose browser did not open. */
  userCode: string;
  verificationUri: string;
  /** A page on this machine that passes the code on by itself, when one could be opened. */
  browserUrl?: string;
  /** In milliseconds since the epoch. */
  expiresAt: number;
  /** Seconds to leave between two questions for the outcome. */
  interval: number;
}

export interface OnboardingOptions {
  intent?: "sign-in" | "create";
  invitationUrl?: string;
}

export interface OnboardingAuthorization extends DeviceAuthorization {
  attemptId: string;
}

/** The workspace that an attempt to connect ended in. */
export interface OnboardingResult {
  workspaceId: string;
  name: string;
}
