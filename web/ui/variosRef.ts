type Ref = (elemento: HTMLElement | null) => (() => void) | undefined

/** Several functions as one `ref`. To be made once, outside of a component: a new one at each render would begin anew. */
export function variosRef(...refs: readonly Ref[]): Ref {
  return (elemento) => {
    const soltar = refs.map((ref) => ref(elemento))
    return () => {
      for (const uno of soltar) uno?.()
    }
  }
}
