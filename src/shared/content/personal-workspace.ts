/** Stands for the user's own content wherever a workspace id is asked for; it is never a registered workspace. */
export const PERSONAL_CONTENT_WORKSPACE_ID = "personal-content";
