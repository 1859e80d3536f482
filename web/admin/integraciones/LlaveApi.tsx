/*
 * Shows whether the restaurant has a working API key, and makes, replaces or revokes it. The
 * stored row is reduced to a Llave by llaveDe, both when it is read and when a change answers with
 * it, so the cache holds one shape. ControlDeLlave sends the changes and hands the answered row
 * up; after a failure it has the row read again. A new key comes in the answer to its making and
 * is kept only in the dialog's state, never in the cache.
 */
import { useQueryClient } from '@tanstack/react-query'
import { useState } from 'react'
import { TarjetaAjustes } from '@/admin/configuracion/TarjetaAjustes.tsx'
import { AvisoDeLectura } from '@/core/backend/AvisoDeLectura.tsx'
import { clienteBackend } from '@/core/backend/clienteBackend.ts'
import { invocarFuncion } from '@/core/backend/invocarFuncion.ts'
import { useLectura } from '@/core/backend/useLectura.ts'
import { limiteDeEspera } from '@/core/conexion/limiteDeEspera.ts'
import { empresaActual } from '@/core/empresa/empresaActual.ts'
import { formatearFecha } from '@/core/fechas/formatearFecha.ts'
import { avisar } from '@/ui/avisos.tsx'
import { Button } from '@/ui/Button.tsx'
import { CampoCopiable } from '@/ui/CampoCopiable.tsx'
import { Casilla } from '@/ui/Casilla.tsx'
import { ChipEstado } from '@/ui/ChipEstado.tsx'
import { confirmar } from '@/ui/confirmar.tsx'
import { Dialogo } from '@/ui/Dialogo.tsx'
import { useTarea } from '@/ui/useTarea.ts'

/** What a key may be limited to. */
const ALCANCES_API = [
  { id: 'orders', etiqueta: 'Crear pedidos' },
  { id: 'customers', etiqueta: 'Registrar clientes' },
  { id: 'points', etiqueta: 'Puntos de clientes' },
  { id: 'dashboard', etiqueta: 'Tablero de ventas' },
  { id: 'query', etiqueta: 'Consultas (solo lectura)' },
] as const

/** What the restaurant's row tells of the key, and never the key. */
interface FilaDeLlave {
  readonly enabled: boolean
  readonly config: unknown
  readonly secret_hint: unknown
}

/**
 * The row as the card needs it, with its untyped JSON already taken apart.
 */
interface Llave {
  readonly activa: boolean
  readonly terminaEn: string | undefined
  readonly creada: string | undefined
  /**
   * Empty stands for a key without limits, not for one that may do nothing.
   */
  readonly alcances: readonly string[]
}

/**
 * Stands for a restaurant without a row. It has to be an object, since the card draws its controls
 * only once there is a Llave.
 */
const SIN_LLAVE: Llave = { activa: false, terminaEn: undefined, creada: undefined, alcances: [] }

function llaveDe({ enabled, config, secret_hint }: FilaDeLlave): Llave {
  // The casts check nothing: they only name the optional parts, so each one is read as possibly
  // missing.
  const { key } = secret_hint as { readonly key?: { readonly set?: boolean; readonly last4?: string } }
  const { scopes, created_at } = config as {
    readonly scopes?: readonly string[]
    readonly created_at?: string
  }
  // A key counts as active only when the row is switched on and a key is set. A row with enabled
  // true and an empty hint gives activa false, no ending and no scopes.
  return {
    activa: enabled && key?.set === true,
    terminaEn: key?.last4,
    creada: created_at,
    alcances: scopes ?? [],
  }
}

/** Makes and revokes the key with which the restaurant's other systems work with this one. */
export function LlaveApi() {
  const empresa = empresaActual()
  const cache = useQueryClient()
  const clave = ['llave-api', empresa?.id]
  const {
    datos: llave,
    falla,
    cargar,
  } = useLectura({
    clave,
    // Gives SIN_LLAVE when there is no row, so that undefined is left to mean not read yet.
    leer: async () => {
      const { data } = await clienteBackend
        .from('company_integrations')
        .select('enabled, config, secret_hint')
        .eq('company_id', empresa?.id ?? '')
        .eq('provider', 'api_key')
        .abortSignal(limiteDeEspera())
        .maybeSingle()
        .throwOnError()
      return data ? llaveDe(data) : SIN_LLAVE
    },
    alFallar: 'No se pudieron leer las integraciones',
    activa: empresa !== null,
  })

  return (
    <TarjetaAjustes
      titulo="Llave de API"
      descripcion={`Para sistemas externos (asistente de voz, otro POS, tableros). Se manda en el header x-api-key junto con company=${empresa?.slug}.`}
    >
      <AvisoDeLectura falla={falla} />
      {llave && (
        <ControlDeLlave
          llave={llave}
          onFila={(fila) => cache.setQueryData(clave, llaveDe(fila))}
          onFalla={cargar}
        />
      )}
    </TarjetaAjustes>
  )
}

interface ControlDeLlaveProps {
  readonly llave: Llave
  readonly onFila: (fila: FilaDeLlave) => void
  /**
   * Called when a change failed, to read again what really holds.
   */
  readonly onFalla: () => void
}

function ControlDeLlave({ llave, onFila, onFalla }: ControlDeLlaveProps) {
  // Taken from the key once, when the control first appears. A row that arrives later changes
  // llave but not the ticks, so a choice under way is not lost.
  const [alcances, setAlcances] = useState(llave.alcances)
  // Compares scope by scope, so the order of ticking does not matter: 'orders', 'points' equals
  // 'points', 'orders', while a further 'query' makes a change. Scopes outside the list above are
  // not compared.
  const cambiados = ALCANCES_API.some(({ id }) => alcances.includes(id) !== llave.alcances.includes(id))
  /** The new key. Closing the dialog forgets it: nobody can read it again. */
  const [nueva, setNueva] = useState<string | null>(null)

  // Both changes run through this one task, so trabajando holds back both buttons.
  const [trabajando, mandar] = useTarea(async (cuerpo: Record<string, unknown>) => {
    const { datos, fallo } = await invocarFuncion<{
      readonly integration: FilaDeLlave
      readonly key?: string
    }>('integrations-save', cuerpo)
    if (fallo) {
      avisar.error(fallo.mensaje ?? 'No se pudo guardar')
      // Only the answer may have got lost: the key that is shown as good would have ended.
      onFalla()
    } else onFila(datos.integration)
    // Returned after a failure too: the callers look at what is in it to know whether it went
    // well.
    return datos
  })

  async function generar() {
    // Only a key in use is worth a question; without one the first half is true and confirmar is
    // not called.
    const seguro =
      !llave.activa ||
      (await confirmar({
        titulo: 'La llave actual dejará de funcionar. ¿Generar una nueva?',
        accion: 'Generar otra',
        destructiva: true,
      }))
    if (!seguro) return
    // Sends the ticks as they stand; with none the list is empty.
    const datos = await mandar({ action: 'api_key_generate', scopes: alcances })
    // By now onFila has renewed the card behind the dialog. Without a key in the answer this stays
    // null and no dialog opens.
    setNueva(datos?.key ?? null)
  }

  async function revocar() {
    const seguro = await confirmar({
      titulo: 'Las integraciones que usan esta llave dejarán de funcionar. ¿Revocarla?',
      accion: 'Revocar',
      destructiva: true,
    })
    // The success is told only when the answer came back with data; mandar has told of a failure
    // already.
    if (seguro && (await mandar({ action: 'api_key_revoke' }))) avisar.exito('Llave revocada')
  }

  // The dialog's state lives in this component: taken off the page while it is open, it would take
  // the new key with it.
  return (
    <>
      <p className="flex flex-wrap items-center gap-x-2 gap-y-1 text-sm text-muted-foreground">
        {llave.activa ? (
          <>
            <ChipEstado tono="exito">
              Configurado{llave.terminaEn && ` · termina en ${llave.terminaEn}`}
            </ChipEstado>
            {llave.creada && `· creada ${formatearFecha(llave.creada, { dateStyle: 'medium' })}`}
          </>
        ) : (
          <ChipEstado tono="neutro">Sin llave activa</ChipEstado>
        )}
      </p>
      <div>
        <div className="grid gap-x-4 sm:grid-cols-2">
          {ALCANCES_API.map(({ id, etiqueta }) => (
            <Casilla
              key={id}
              valor={alcances.includes(id)}
              onCambio={(marcada) =>
                setAlcances((antes) => (marcada ? [...antes, id] : antes.filter((otro) => otro !== id)))
              }
            >
              {etiqueta}
            </Casilla>
          ))}
        </div>
        <p className="mt-2 text-sm text-muted-foreground">Sin permisos marcados, la llave sirve para todo.</p>
        {/* Whoever takes one away would believe it taken. */}
        {llave.activa && cambiados && (
          <p className="mt-1 text-sm text-pretty text-warning">
            La llave actual conserva sus permisos: estos son para la próxima que generes.
          </p>
        )}
      </div>
      <div className="flex flex-wrap justify-end gap-2">
        {llave.activa && (
          <Button variant="outline" disabled={trabajando} onClick={() => void revocar()}>
            Revocar
          </Button>
        )}
        <Button ocupado={trabajando} onClick={() => void generar()}>
          {llave.activa ? 'Generar otra' : 'Generar llave'}
        </Button>
      </div>
      <Dialogo
        abierto={nueva !== null}
        onCambio={() => setNueva(null)}
        // A tap beside it would throw away a key that nobody has copied yet.
        firme
        titulo="Tu nueva llave de API"
        descripcion="Cópiala y guárdala en un lugar seguro. Es la única vez que se muestra."
        pie={<Button onClick={() => setNueva(null)}>Ya la guardé</Button>}
      >
        <CampoCopiable valor={nueva ?? ''} aria-label="Llave de API" />
      </Dialogo>
    </>
  )
}
