import { present } from '#packages/contracts'
import type { HelperQuestion } from '../types.ts'
import { type Fields, recordsIn, textOf } from './fields.ts'

/** The questions that a program puts to the person; both programs write them alike. */
export function questionsOf(asked: unknown): HelperQuestion[] {
  return recordsIn(asked).flatMap((one) => {
    const question = trimmedText(one.question)
    if (!question) return []
    const choices = recordsIn(one.options).flatMap(choiceOf)
    const multi = one.multiSelect === true
    return [present({ question, header: trimmedText(one.header), choices, multi })]
  })
}

function choiceOf(option: Fields): HelperQuestion['choices'] {
  const label = trimmedText(option.label)
  return label ? [present({ label, description: trimmedText(option.description) })] : []
}

function trimmedText(value: unknown): string | undefined {
  return textOf(value)?.trim() || undefined
}
