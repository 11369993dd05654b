/** Has the queue look for jobs that fit, after the work under way. */
export function kick() {}

/** Queues again what a stop cut off, and starts working. It registers its own end. */
export function startWorker() {}
