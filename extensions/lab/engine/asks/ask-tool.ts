import { defineTool } from '#packages/agent'
import { notBuilt } from '../not-built.ts'
import type { ExperimentState } from '../types/turns.ts'

/** The agent’s own tool: a question with its options, a box before a costly step, or a key. */
export const askTool = defineTool<ExperimentState>({
  name: 'ask',
  says: 'Ask the person, and wait for the answer',
  schema: { type: 'object', properties: {} },
  run: async (args, ctx) => notBuilt('questions to the person', args, ctx),
})
