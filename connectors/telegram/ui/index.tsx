export { ChatMessages as default } from '#packages/parts/src/message/index.ts'
