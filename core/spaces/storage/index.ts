export { storage } from '#packages/spaces'
