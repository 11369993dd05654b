/** The models’ own, which the engine opens before there are apps. */
export { storage } from '#packages/models'
