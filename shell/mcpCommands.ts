import type { McpSetupInfo } from '$bridge/types';

/** What registers the local agent-access server with each client; null while there is no token. */
export function mcpCommands({ port, token, flavor, platform }: McpSetupInfo) {
  if (!token) return null;
  const name = flavor === 'dev' ? 'halcyr-dev' : 'halcyr';
  const url = `http://127.0.0.1:${port}/mcp`;
  const variable = platform === 'win32' ? '$env:HALCYR_MCP_TOKEN = ' : 'export HALCYR_MCP_TOKEN=';
  return {
    claudeCode: `claude mcp add --transport http ${name} ${url} --header "Authorization: Bearer ${token}"`,
    // The client takes no second entry of the same name, so a new token needs the old one gone.
    claudeRemoval: `claude mcp remove ${name}`,
    codexToken: `${variable}"${token}"`,
    codex: `codex mcp add ${name} --url ${url} --bearer-token-env-var HALCYR_MCP_TOKEN`
  };
}
