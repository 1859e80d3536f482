import { avisar } from '@/ui/avisos.tsx'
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

/** Guests wait for it, or nobody can close it: the rest is as well settled once he has gone. */
const URGEN: ReadonlySet<Cosa> = new Set(['caja', 'entrega'])
/** A list to be read. */
const RESTO_MS = 20_000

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
  readonly nombre: string | null
  readonly titulo: string
  readonly accion: string
  /** Does it; `visto` is the list that has been shown. */
  readonly hacer: (visto: string | null) => Promise<Respuesta>
  readonly rechazoDe: (respuesta: Respuesta) => object | null | undefined
  readonly ir: (ruta: string) => void
}

/**
 * Ends somebody's post, or a part of it. A drawer or a delivery that he leaves behind is shown first, each thing with the way to where
 * it is settled; all else is told afterwards. Gives null when whoever asked has thought better of it.
 */
export async function trasVerLoQueDeja<Respuesta>({
  nombre,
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
    if (lista === null || lista === visto) {
      if (!rechazoDe(respuesta) && !deja.some((que) => URGEN.has(que))) decirLoQueDeja(nombre, visto, ir)
      return { respuesta, deja }
    }
    visto = lista
    if (!cosasDe(lista).some(({ que }) => URGEN.has(que))) continue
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
  }
}

function decirLoQueDeja(nombre: string | null, lista: string | null, ir: (ruta: string) => void) {
  const cosas = cosasDe(lista)
  const [primera] = cosas
  // Without his name, what two people leave would become one list.
  const sobre = `Falta arreglar lo que deja ${nombre}`
  // Perhaps he is back.
  if (!primera) return avisar.retirar(sobre)
  const { texto, ruta } = CAMINOS[primera.que]
  avisar.alerta(sobre, {
    sobre,
    lista: cosas.map(({ dice }) => dice),
    duracionMs: RESTO_MS,
    accion: { texto, alPulsar: () => ir(ruta) },
  })
}

function cosasDe(lista: string | null): readonly { readonly que: Cosa; readonly dice: string }[] {
  return lista ? JSON.parse(lista) : []
}
