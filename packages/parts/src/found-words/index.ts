export { FoundWords } from './found-words.tsx'
export { withoutMarks } from './without-marks.ts'
