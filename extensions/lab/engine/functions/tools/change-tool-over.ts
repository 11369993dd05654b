import { type FunctionResult, present } from '#packages/contracts'
import { cardMoves } from '../../files/card-moves.ts'
import { whileStopped } from '../../files/database-card.ts'
import { isDbTool, playName } from '../../play/play-tools.ts'
import { overChoices } from '../../play/settings/choices.ts'
import { databaseFiles } from '../../play/settings/documents-files.ts'
import { redisWords, setOver } from '../../play/settings/over.ts'
import type { ToolOver } from '../../types/shelf.ts'

type OverInput = { tool: string } & Omit<ToolOver, 'scratch'>

/** Sets what a database’s or Redis’s card runs over: a file, a place or a server. */
export async function runChangeToolOver({ tool, ...wish }: OverInput): Promise<FunctionResult> {
  const change = () => {
    const over = setOver(tool, wish)
    const summary = overSummary(tool, over)
    return { answer: { over, summary }, words: `${summary}: started again` }
  }
  const otherwise = `${playName(tool)} started again on what it ran over`
  const { over, summary } =
    isDbTool(tool) || tool === 'redis'
      ? await cardMoves()(() => whileStopped(tool, otherwise, change, false))
      : change().answer
  return {
    summary,
    data: present({
      tool,
      over: over ?? null,
      files: tool === 'sqlite' ? databaseFiles() : undefined,
      choices: ['sqlite', 'duckdb'].includes(tool) ? overChoices(tool) : undefined,
    }),
  }
}

function overSummary(tool: string, over: ToolOver = {}): string {
  const { file, home, host, port, database, role } = over
  switch (tool) {
    case 'redis':
      return `Redis connects to ${redisWords(over)}`
    case 'postgresql': {
      if (!host && !port && !database && !role) return 'PostgreSQL uses psql’s own connection'
      const server = `${host ?? 'this device'}${port ? `:${port}` : ''}`
      return `PostgreSQL connects to ${database ?? 'its database'} on ${server}${role ? ` as ${role}` : ''}`
    }
    case 'clickhouse':
      return `ClickHouse keeps its tables in ${file ?? 'a place not kept'}`
    default:
      return `${playName(tool)} opens ${file ?? home ?? 'an in-memory database'}`
  }
}
