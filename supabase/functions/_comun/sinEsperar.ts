/** Does something for which nobody waits. The hosted service ends a function with its answer, unless it is told what is left. */
export function sinEsperar(trabajo: Promise<unknown>): void {
  const hecho = trabajo.catch((causa) => console.error(causa))
  const { EdgeRuntime } = globalThis as {
    readonly EdgeRuntime?: { readonly waitUntil: (trabajo: Promise<unknown>) => void }
  }
  EdgeRuntime?.waitUntil(hecho)
}
