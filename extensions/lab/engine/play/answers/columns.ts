import { notBuilt } from '../../not-built.ts'
import type { AnswerCell, AnswerColumn } from '../../types/answers.ts'

/** Makes texts numbers where their column’s type allows it and nothing of them is lost. */
export function typed(cols: AnswerColumn[], rows: AnswerCell[][]): AnswerCell[][] {
  return notBuilt('typed rows', cols, rows)
}

export function isNumericType(type: string): boolean {
  return notBuilt('whether a type is a number', type)
}

/** The same for ClickHouse’s types. */
export function clickhouseNum(type: string): boolean {
  return notBuilt('whether a type of ClickHouse is a number', type)
}
