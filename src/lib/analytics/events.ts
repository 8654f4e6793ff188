/** The event names that the whole product shares; the window sends few of them itself. */
export const DESKTOP_ANALYTICS_EVENTS = {
  userSignedUp: 'user_signed_up',
  organizationCreated: 'organization_created',
  memberJoined: 'member_joined',
  planChanged: 'plan_changed',
  connectionCreated: 'connection_created',
  environmentCreated: 'environment_created',
  conversationCreated: 'conversation_created',
  messageSent: 'message_sent',
  assistantTurnCompleted: 'assistant_turn_completed',
  assistantTurnFailed: 'assistant_turn_failed',
  llmKeySaved: 'llm_key_saved',
  organizationActivated: 'organization_activated',
  desktopAppOpened: 'desktop_app_opened',
  connectionTested: 'connection_tested'
} as const;

export type DesktopAnalyticsEvent = (typeof DESKTOP_ANALYTICS_EVENTS)[keyof typeof DESKTOP_ANALYTICS_EVENTS];

export interface ConnectionTested {
  type: string;
  isConnector: boolean;
  result: { ok?: unknown } | null | undefined;
  stage: 'blocked' | 'secret' | 'probe' | 'exception' | null;
}

export function connectionTestedProperties({ type, isConnector, result, stage }: ConnectionTested) {
  const ok = result?.ok === true;
  return {
    connection_type: type,
    runtime: isConnector ? 'connector' : 'local',
    ok,
    failure_stage: ok ? null : stage
  };
}
