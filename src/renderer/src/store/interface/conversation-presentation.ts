import { create } from "zustand";

interface ConversationPresentation {
  /** Fills the margin with tabs, rails and the status bar. It never changes what the engine may do. */
  technicalDetails: boolean;
  toggleTechnicalDetails(): void;
}

export const useConversationPresentation = create<ConversationPresentation>((set) => ({
  technicalDetails: false,
  toggleTechnicalDetails: () => set((state) => ({ technicalDetails: !state.technicalDetails })),
}));
