import type { ThinkingEffort } from '$lib/types/chat';
import { createOptionalContext } from '$lib/utils/optionalContext';

/** The signed-in user's preferences, and the ways to change them. */
export interface UserContext {
  /** The sign-in service's id; empty when nobody is signed in. */
  readonly clerkUserId: string;
  /** As saved; the window's own while loading or unset. */
  readonly language: string;
  /** As saved; the window's own while loading or unset. */
  readonly theme: string;
  readonly favoriteModelIds: string[];
  readonly modelReasoningPreferences: Record<string, ThinkingEffort>;
  /** May see what each model call used. */
  readonly usageDiagnosticsStaff: boolean;
  toggleFavoriteModel(modelId: string): void;
  /** Null returns the model to its own default. */
  setModelReasoning(modelId: string, effort: ThinkingEffort | null): void;
  updateLanguage(language: string): Promise<void>;
  updateTheme(theme: string): void;
}

/** Provided by a `UserProvider`. */
export const [getUserContext, createUserContext] = createOptionalContext<UserContext>();
