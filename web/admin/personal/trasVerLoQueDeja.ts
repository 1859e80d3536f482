import { confirmar } from '@/ui/confirmar.tsx'

/** What hangs on somebody's post: `lo_que_deja` in the backend finds it. */
type Cosa = 'caja' | 'entrega' | 'nomina' | 'checklist' | 'pin' | 'api_key' | 'kitchen'

const CAMINOS: Readonly<Record<Cosa, { readonly texto: string; readonly ruta: string }>> = {
  caja: { texto: 'Ver cajas', ruta: '/pos/reportes?tab=caja' },
  entrega: { texto: 'Dárselas a otro repartidor', ruta: '/pos/caja' },
  nomina: { texto: 'Terminar su nómina', ruta: '/pos/contabilidad?tab=payroll' },
  checklist: { texto: 'Dárselos a alguien más', ruta: '/pos/checklists' },
  pin: { texto: 'Cambiar el PIN', ruta: '/pos/configuracion?tab=caja' },
  api_key: { texto: 'Cambiar la llave', ruta: '/pos/configuracion?tab=integraciones' },
  kitchen: { texto: 'Cambiar el código', ruta: '/pos/configuracion?tab=integraciones' },
}

interface Rechazo {
  readonly hint?: unknown
  readonly details?: unknown
  readonly code?: unknown
  readonly detalle?: unknown
}

/** The list that a refusal brings, by the database itself or by a function; null where it is about something else. */
function listaDe(rechazo: object | null | undefined): string | null {
  const { hint, details, code, detalle } = (rechazo ?? {}) as Rechazo
  const lista = hint === 'deja_cosas' ? details : code === 'deja_cosas' ? detalle : null
  return typeof lista === 'string' ? lista : null
}

interface FinDePuesto<Respuesta> {
  readonly titulo: string
  readonly accion: string
  /** Does it; `visto` is the list that has been shown. */
  readonly hacer: (visto: string | null) => Promise<Respuesta>
  readonly rechazoDe: (respuesta: Respuesta) => object | null | undefined
  readonly ir: (ruta: string) => void
}

/**
 * Ends somebody's post, or a part of it. What he leaves behind is shown first, each thing with the way to where it is
 * settled. Gives null when whoever asked has thought better of it.
 */
export async function trasVerLoQueDeja<Respuesta>({
  titulo,
  accion,
  hacer,
  rechazoDe,
  ir,
}: FinDePuesto<Respuesta>): Promise<{
  readonly respuesta: Respuesta
  readonly deja: readonly Cosa[]
} | null> {
  let visto: string | null = null
  for (;;) {
    const respuesta = await hacer(visto)
    const deja = cosasDe(visto).map(({ que }) => que)
    const lista = listaDe(rechazoDe(respuesta))
    // The same list again would be asked about without end.
    if (lista === null || lista === visto) return { respuesta, deja }
    const seguir = await confirmar({
      titulo,
      texto: 'Esto queda abierto. Puedes arreglarlo primero, o seguir y arreglarlo después.',
      lista: cosasDe(lista).map(({ que, dice }) => ({
        texto: dice,
        accion: { texto: CAMINOS[que].texto, alPulsar: () => ir(CAMINOS[que].ruta) },
      })),
      accion,
      destructiva: true,
    })
    if (!seguir) return null
    visto = lista
  }
}

function cosasDe(lista: string | null): readonly { readonly que: Cosa; readonly dice: string }[] {
  return lista ? JSON.parse(lista) : []
}
