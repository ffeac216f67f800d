import { createContext } from "react";

/** What the screen tells already above all its parts. */
export const ShownErrorContext = createContext<string | null>(null);
