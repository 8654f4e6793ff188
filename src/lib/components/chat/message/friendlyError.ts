import type { ChatMessage } from '$lib/types/chat';
import { m } from '$messages';

export interface FriendlyError {
  title: string;
  detail: string;
  /** An administrator of the organization can mend it in the web site's settings. */
  actionable: boolean;
}

/** What a reader is told of a failed answer. The backend's own words are never shown. */
export function friendlyError({
  errorCode,
  errorMessage
}: Pick<ChatMessage, 'errorCode' | 'errorMessage'>): FriendlyError | null {
  switch (errorCode) {
    case 'BYO_KEY_REQUIRED':
      return { title: m.chat_error_byo_title(), detail: m.chat_error_byo_detail(), actionable: true };
    case 'PROVIDER_MODEL_UNAVAILABLE':
      return {
        title: m.chat_error_model_access_title(),
        detail: m.chat_error_model_access_detail(),
        actionable: false
      };
    case 'OPENROUTER_MODEL_UNAVAILABLE':
      return {
        title: m.chat_error_openrouter_title(),
        detail: m.chat_error_openrouter_detail(),
        actionable: false
      };
  }
  if (!errorCode && !errorMessage?.trim()) return null;
  return { title: m.chat_error_generic_title(), detail: m.chat_error_generic_detail(), actionable: false };
}
