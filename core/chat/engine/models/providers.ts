import { z } from 'zod'
import {
  type ChatFn,
  chatFnOf,
  type Judge,
  type JudgeQuestion,
  type Summarise,
} from '#packages/agent'
import type { Named } from '#packages/contracts'
import type { Engine } from '#packages/engine'
import { runBeside } from '#packages/functions'
import type { JevAnswer, JevQuestion } from '#packages/jev'
import type { NotedRun } from '#packages/llm'
import { HOUSE_PROVIDER, type PillList, pillModels, runParts, windowOf } from '#packages/models'
import { serviceName } from '../words/service-name.ts'

/** The model that names chats. */
export interface SmallModel {
  /** Names its provider: "@provider/model". */
  id: string
  name: string
  logo: string
  provider: string
}

/** Names its chat in a few words. */
export interface Small {
  /** Undefined when nothing can be asked now. */
  model(): Promise<SmallModel | undefined> | SmallModel | undefined
  ask(model: SmallModel, system: string, text: string, run: NotedRun): Promise<string>
}

/** Chat’s one way to models. */
export interface ChatProviders {
  chat: ChatFn
  judge?: Judge
  /** By the quick model, to fold a long chat; its provider is paid on the run of this id. */
  summarise(...of: [...Parameters<Summarise>, run: string]): ReturnType<Summarise>
  /** The chat’s model picker. */
  chatModels(): Promise<PillList>
  /** The model’s window in tokens; undefined when nothing tells it. */
  contextOf(model: string | undefined): number | undefined
  /** It takes pictures. */
  sees(model: string | undefined): boolean
  modelOf(model: string | undefined): { name: string; logo: string; provider?: string } | undefined
  /** OpenRouter’s balance in US dollars; 0 when it can’t be told. */
  balance(): Promise<number>
  /** The services with a connected account. */
  connected(): Named[]
  small?: Small
}

/** Whose work a model call is counted as. */
export const FOR_AGENT = { app: 'chat', role: 'agent' }
export const FOR_JUDGE = { app: 'chat', role: 'judge' }
export const FOR_QUICK = { app: 'chat', role: 'quick' }

const SUMMARY = z.object({ summary: z.string() })
const NAME = z.object({ name: z.string() })

/**
 * Chat’s one way to models. A turn charges its rounds and the judge to its own run: given that run
 * here, their money would count twice.
 */
export function providersOf(e: Engine): ChatProviders {
  const { llm, models } = e
  const { library, providers, who } = models
  const resolved = (model: string | undefined) => (model ? library.resolve(model) : undefined)
  const sees = (model: string | undefined) => resolved(model)?.takes.includes('pictures') ?? false

  return {
    chat: chatFnOf((request) => llm.chat({ ...request, for: FOR_AGENT }), { sees }),
    judge: judgeOf(e),
    async summarise(system, text, run) {
      const { value, cost } = await llm.run('quick', { system, schema: SUMMARY }, text, {
        maxTokens: 1500,
        for: FOR_QUICK,
        run: runBeside(run, e),
      })
      return { text: value.summary, cost }
    },
    chatModels: () => pillModels(models, FOR_AGENT),
    contextOf(id) {
      const model = resolved(id)
      return model && windowOf(model)
    },
    sees,
    modelOf(id) {
      if (!id) return undefined
      const worker = who(FOR_AGENT.app, FOR_AGENT.role, { model: id })
      if (!('refused' in worker)) {
        const { name, logo, provider } = worker
        return { name, logo, provider }
      }
      const model = library.get(id)
      if (model) return { name: model.name, logo: model.logo }
      // A connection’s own model needs no row in the library.
      const run = runParts(id)
      const conn = run && providers.get(run.provider)
      if (!conn) return undefined
      const { logo = 'generic' } = providers.def(conn.provider) ?? {}
      return { name: run.model, logo, provider: conn.name }
    },
    async balance() {
      try {
        return (await providers.balance(HOUSE_PROVIDER)) ?? 0
      } catch {
        return 0
      }
    },
    connected: () => e.connected().map((id) => ({ id, name: serviceName(e, id) })),
    small: smallOf(e),
  }
}

function judgeOf({ jev, models }: Engine): Judge {
  return {
    off: () => (isThere(models) ? undefined : 'No judge: connect OpenRouter'),
    async score(state, questions) {
      const asked = Object.entries(questions).map(([key, one]) => [key, questionOf(one)] as const)
      const { answers, cost } = await jev.many(state, Object.fromEntries(asked), {
        for: FOR_JUDGE,
        run: 'charged elsewhere',
      })
      const scores = asked.map(([key, { type }]) => [key, scoreOf(type, answers[key])])
      return { scores: Object.fromEntries(scores), cost }
    },
  }
}

function questionOf(question: JudgeQuestion): JevQuestion {
  const { instruction: instructions } = question
  return 'levels' in question
    ? { type: 'score', instructions, criteria: question.levels }
    : { type: 'noul', instructions, criteria: { true: question.yes, false: question.no } }
}

function scoreOf(type: JevQuestion['type'], answer: JevAnswer | undefined): number {
  if (answer?.type !== type) return 0
  if (answer.type === 'score') return answer.score
  return answer.type === 'noul' ? answer.noul : 0
}

function smallOf({ llm, models }: Engine): Small {
  return {
    model() {
      if (!isThere(models)) return undefined
      const worker = models.who(FOR_QUICK.app, FOR_QUICK.role)
      if ('refused' in worker) return undefined
      const { id, name, logo, provider } = worker
      return { id, name, logo, provider }
    },
    async ask({ id }, system, text, run) {
      const { value } = await llm.run('quick', { system, schema: NAME }, text, {
        model: id,
        maxTokens: 300,
        run,
        for: FOR_QUICK,
      })
      return value.name
    },
  }
}

function isThere({ providers }: Engine['models']): boolean {
  return providers.get(HOUSE_PROVIDER)?.state === 'connected'
}
