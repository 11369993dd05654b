export { cleanMarkup, type MarkupKind, styleText } from './clean-markup.ts'
export { type Edit, edited, escaped, withoutAttribute } from './edited.ts'
export { type Attribute, readAsFile, type Tag } from './read-tags.ts'
