import { z } from 'zod'
import { dataUrlOf } from '#packages/agent'
import { TessaryError } from '#packages/contracts'
import { type ChatMessage, type ChatRequest, type LlmContract, readAnswer } from '#packages/llm'
import { settings } from '../bound.ts'
import type { DroppedFile } from '../types.ts'

interface Asked extends Omit<ChatRequest, 'messages'> {
  /** The model’s, for the person. */
  name: string
}

/** A typed answer about a picture: one that doesn’t fit goes back once, with its problems. */
export async function withPicture<Value>(
  picture: DroppedFile,
  contract: LlmContract<Value>,
  input: unknown,
  { name, ...asked }: Asked,
): Promise<{ value: Value; cost: number | null }> {
  const url = await dataUrlOf(picture.path)
  if (!url) {
    throw new TessaryError('That file isn’t a picture.', {
      fix: 'Drop a PNG, JPEG, GIF or WebP.',
      status: 400,
    })
  }
  const { $schema: _, ...schema } = z.toJSONSchema(contract.schema)
  const shape = `Answer with one JSON value and nothing else, fitting this JSON Schema:\n${JSON.stringify(schema)}`
  const messages: ChatMessage[] = [
    { role: 'system', content: `${contract.system}\n\n${shape}` },
    {
      role: 'user',
      content: [
        { type: 'text', text: JSON.stringify(input, null, 1) },
        { type: 'image_url', image_url: { url } },
      ],
    },
  ]

  let cost: number | null = 0
  let problems = ''
  for (let tries = 0; tries < 2; tries++) {
    const answer = await settings().e.llm.chat({ ...asked, messages })
    cost = cost === null || answer.cost === null ? null : cost + answer.cost
    const read = readAnswer(contract, answer.text)
    if ('value' in read) return { value: read.value, cost }
    problems = read.problems.join('\n')
    // Services refuse a message that says nothing.
    if (answer.text.trim()) messages.push({ role: 'assistant', content: answer.text })
    const problemLines = read.problems.map((problem) => `- ${problem}`).join('\n')
    messages.push({
      role: 'user',
      content: `That answer has these problems:\n${problemLines}\nAnswer again, with all of them fixed.`,
    })
  }
  throw new TessaryError(`${name}’s answer didn’t fit, twice.`, {
    detail: problems,
    fix: 'Ask again, or pick another model.',
  })
}
