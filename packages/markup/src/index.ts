export { cleanMarkup, styleText } from './clean-markup.ts'
