export { FoundWords } from './found-words.tsx'
