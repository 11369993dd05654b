import type { McpView } from '#connectors/src'
import { Btn, Empty, Loaded, useRead } from '#packages/ui'
import { OwnForm } from './own-form.tsx'

/** Connects an MCP server or an API of the person’s own, or changes a server. */
export function OwnPage({ name, onLeave }: { name?: string; onLeave(): void }) {
  const reading = useRead<McpView[]>('/connectors/mcp')
  return (
    <div className="settings-page">
      <h1>{name ? 'Change an MCP server' : 'Connect an MCP server or an API'}</h1>
      <Loaded reading={reading} doing="Reading your MCP servers">
        {(servers) => {
          const server = servers.find((one) => one.name === name)
          if (!name || server) return <OwnForm server={server} onConnected={onLeave} />
          return (
            <Empty title="There is no such MCP server.">
              <Btn onClick={onLeave}>See all accounts</Btn>
            </Empty>
          )
        }}
      </Loaded>
    </div>
  )
}
