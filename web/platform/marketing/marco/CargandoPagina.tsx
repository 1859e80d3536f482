/**
 * Holds 60% of the window's height, marked busy, without any text.
 */
export function CargandoPagina() {
  return <main aria-busy="true" className="min-h-[60vh]" />
}
