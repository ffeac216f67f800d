import { createContext } from "react";

/** Whether the page around a reference chip may be changed now. */
export const EditableContext = createContext(false);
