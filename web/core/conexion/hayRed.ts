const LIMITE_MS = 3_000

/** Whether a reload would bring this page. Asked in a way that the worker has no part in. */
export function hayRed(): Promise<boolean> {
  return fetch(window.location.pathname, { method: 'HEAD', signal: AbortSignal.timeout(LIMITE_MS) }).then(
    ({ ok }) => ok,
    () => false,
  )
}
