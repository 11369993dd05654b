export { cleanMarkup, type MarkupKind, styleText } from './clean-markup.ts'
