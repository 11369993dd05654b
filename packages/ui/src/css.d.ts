/** The build makes one sheet of what a screen imports. */
declare module '*.css'
