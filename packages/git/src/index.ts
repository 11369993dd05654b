export { copyIndex } from './copy-index.ts'
export { type GitAnswer, type GitOptions, git, gitSync, tryGit } from './git.ts'
export * from './worktrees.ts'
