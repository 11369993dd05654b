import { front } from '../engine/functions/front.ts'

export const fn = front('change_tool_way')
