import { front } from '../engine/functions/front.ts'

export const fn = front('read_file')
