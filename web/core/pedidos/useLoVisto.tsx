import { useState } from 'react'
import { formatearImporte } from '@/core/dinero/formatearMoneda.ts'
import { redondearCentavos } from '@/core/dinero/redondearCentavos.ts'

/** Whether the backend refused because what somebody acted on is no longer as his screen showed it. */
export const esCambio = (causa: unknown): boolean =>
  (causa as { readonly hint?: unknown } | null)?.hint === 'cuenta_cambiada'

export function cambioDeTotal(antes: number, ahora: number): string | undefined {
  if (redondearCentavos(antes) === redondearCentavos(ahora)) return
  return `Eran ${formatearImporte(antes)} y ahora son ${formatearImporte(ahora)}.`
}

/** For so long nobody has read the new figures, and a second tap was meant for the old ones. */
const LECTURA_MS = 700

/**
 * For a dialog that acts on what it shows, after a refusal for which `esCambio` holds. `releer` puts what is there now in
 * place of what was shown, and may say what became of it; what was typed stays, and `aviso` tells why nothing was done. The
 * dialog stays busy until `volverAVer` resolves.
 */
export function useLoVisto(releer: () => Promise<string | undefined>) {
  const [cambio, setCambio] = useState<{
    readonly vez: number
    readonly detalle?: string | undefined
  } | null>(null)
  async function volverAVer(): Promise<void> {
    const detalle = await releer()
    setCambio((anterior) => ({ vez: (anterior?.vez ?? 0) + 1, detalle }))
    await new Promise((listo) => setTimeout(listo, LECTURA_MS))
  }
  return { volverAVer, aviso: cambio && <AvisoDeCambio key={cambio.vez} detalle={cambio.detalle} /> }
}

/** Whoever has pressed the button at the foot may have scrolled past where this stands. */
const alaVista = (nodo: HTMLElement | null) => nodo?.scrollIntoView({ block: 'nearest' })

function AvisoDeCambio({ detalle }: { readonly detalle: string | undefined }) {
  return (
    <section
      ref={alaVista}
      role="alert"
      className="grid gap-1 rounded-xl border border-warning/50 bg-warning/10 px-4 py-3"
    >
      <h3 className="font-semibold">Cambió mientras lo veías</h3>
      <p className="text-sm text-pretty">
        {detalle && `${detalle} `}No se hizo nada todavía: revisa lo que dice ahora y confirma otra vez.
      </p>
    </section>
  )
}
