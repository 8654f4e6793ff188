import { errorMessage } from '../base/logs.ts';
import type { RequestHandlers } from '../bridge/channels.ts';
import type { McpRoom } from './index.ts';

interface McpSetup {
  port: number;
  disabled: boolean;
  isDev: boolean;
}

/** What the setup dialog of the local agent-access server asks of the host. */
export function createMcpSetupHandlers(
  mcp: McpRoom,
  { port, disabled, isDev }: McpSetup
): Pick<RequestHandlers, 'mcp:get-setup-info' | 'mcp:rotate-token'> {
  return {
    'mcp:get-setup-info': () => ({
      port,
      disabled,
      // Where another program holds the port, the commands would hand it the token.
      token: mcp.isListening ? mcp.getMcpAuthToken() : null,
      flavor: isDev ? 'dev' : 'prod',
      platform: process.platform
    }),
    async 'mcp:rotate-token'() {
      try {
        await mcp.rotateMcpAuthToken();
        return { ok: true };
      } catch (error) {
        return { ok: false, error: errorMessage(error) };
      }
    }
  };
}
