/*
 * Draws the card of one outside service: a row with its state and switch, and a form that unfolds
 * below it. What is typed stays in this component as drafts laid over the stored row, and
 * cambiosPorGuardar works out from both what is new. Form, switch and key deletion all save
 * through guardar, which passes the answered row up to the page's cache. Only after that are the
 * sent drafts dropped, so the fields go on to show the stored values. Testing uses the stored
 * account and therefore has to wait until nothing is left unsaved.
 */
import { ChevronDown } from 'lucide-react'
import { type FormEvent, useId, useState } from 'react'
import { CampoIntegracion } from '@/admin/integraciones/CampoIntegracion.tsx'
import {
  cambiosPorGuardar,
  estaConfigurada,
  type InformacionPlataforma,
  type Integracion,
  loQueFalta,
  PROBLEMAS,
  type Valores,
  valorGuardado,
} from '@/admin/integraciones/Integracion.ts'
import { LlaveIntegracion } from '@/admin/integraciones/LlaveIntegracion.tsx'
import { llamarIntegraciones } from '@/admin/integraciones/llamarIntegraciones.ts'
import type { ProveedorIntegracion } from '@/admin/integraciones/proveedoresIntegracion.ts'
import { StripeConnect } from '@/admin/integraciones/StripeConnect.tsx'
import { avisar } from '@/ui/avisos.tsx'
import { Button } from '@/ui/Button.tsx'
import { CampoCopiable } from '@/ui/CampoCopiable.tsx'
import { Insignia } from '@/ui/Insignia.tsx'
import { Interruptor } from '@/ui/Interruptor.tsx'
import { unirClases } from '@/ui/unirClases.ts'
import { usePreguntarPorCambios } from '@/ui/usePreguntarPorCambios.ts'
import { useTarea } from '@/ui/useTarea.ts'

interface TarjetaIntegracionProps {
  readonly proveedor: ProveedorIntegracion
  /**
   * Undefined until the restaurant has saved something for this service, or while the rows could
   * not be read.
   */
  readonly fila: Integracion | undefined
  readonly informacion: InformacionPlataforma | undefined
  readonly onFila: (fila: Integracion) => void
  /** A change failed, or its answer got lost: what holds has to be read. */
  readonly onDuda: () => void
}

interface ResultadoDePrueba {
  /**
   * False both when the service refuses the account and when the request itself failed; detail
   * then tells why.
   */
  readonly ok: boolean
  readonly detail?: string
}

/** What was typed and not sent yet, or typed anew while it was on its way. */
const sinEnviados = <Tipo,>(
  escritos: Readonly<Record<string, Tipo>>,
  enviados: Readonly<Record<string, Tipo>>,
) => Object.fromEntries(Object.entries(escritos).filter(([clave, valor]) => valor !== enviados[clave]))

/** The restaurant's account with one outside service. */
export function TarjetaIntegracion({
  proveedor,
  fila,
  informacion,
  onFila,
  onDuda,
}: TarjetaIntegracionProps) {
  const { id, nombre, descripcion, campos, llaves, webhooks, ayuda, sePrueba } = proveedor
  // Folding the form up takes its fields off the page but not what was typed, which is kept here.
  const [abierta, setAbierta] = useState(false)
  // Holds only the fields that were touched; the others show the stored value.
  const [valores, setValores] = useState<Valores>({})
  // Typed secrets, apart from the other values because there is no stored text to compare them
  // with: any that is not blank counts as new.
  const [secretos, setSecretos] = useState<Readonly<Record<string, string>>>({})
  const [prueba, setPrueba] = useState<ResultadoDePrueba | null>(null)
  const cuerpo = useId()
  const titulo = useId()

  const configurada = estaConfigurada(proveedor, fila)
  const encendida = fila?.enabled === true
  // A problem matters only while the account is in use; switched off, the badge just says so.
  const problema = encendida && fila.problema ? PROBLEMAS[fila.problema] : null
  // Names the required fields that are still empty, and only for an account that is on.
  const falta = fila && encendida ? loQueFalta(proveedor, fila) : []
  // Worked out at each render and not collected while typing: a stored 'abc' changed to 'abcd' and
  // back gives no change, and an emptied one gives null.
  const cambios = cambiosPorGuardar(proveedor, fila, valores, secretos)
  // The config and secret parts exist only when something is in them, so counting the keys is
  // enough.
  const hayCambios = Object.keys(cambios).length > 0
  usePreguntarPorCambios(hayCambios)

  // Tells by its result whether the save went well, since it catches the failure itself. Deleting
  // a key calls it directly and so leaves the drafts alone.
  const [guardando, guardar] = useTarea(
    async (pedido: Record<string, unknown>, exito: string): Promise<boolean> => {
      try {
        const { integration } = await llamarIntegraciones<{ readonly integration: Integracion }>({
          action: 'save',
          provider: id,
          ...pedido,
        })
        // Comes before the drafts are dropped: the other way round, a field would fall back to the
        // old value for a moment.
        onFila(integration)
        // It told of what was stored before.
        setPrueba(null)
        avisar.exito(exito)
        return true
      } catch (fallo) {
        avisar.error((fallo as Error).message)
        // After an error it is unknown whether the backend made the change, so the row is read
        // again.
        onDuda()
        return false
      }
    },
  )

  /** Saves what was typed, and with it the switch when that was used. */
  async function guardarCambios(enabled?: boolean) {
    // Decides only the message. Using the switch with unsaved text sends both, and then the
    // general message fits better.
    const soloInterruptor = enabled !== undefined && !hayCambios
    const hecho = await guardar(
      { ...cambios, enabled },
      soloInterruptor ? `${nombre}: ${enabled ? 'encendido' : 'apagado'}` : 'Integración guardada',
    )
    // After a failure the drafts stay, ready to be sent again.
    if (!hecho) return
    // Here valores is what was sent and escritos what the fields hold now. If 'abc' was sent and
    // 'abcd' typed meanwhile, the entry stays as a new change; if it is still 'abc', it goes.
    setValores((escritos) => sinEnviados(escritos, valores))
    setSecretos((escritos) => sinEnviados(escritos, secretos))
  }

  function alEnviar(evento: FormEvent) {
    evento.preventDefault()
    // Enter in a field gets here too, so the conditions are checked again and not left to the
    // button.
    if (hayCambios && !guardando) void guardarCambios()
  }

  const [probando, probar] = useTarea(async () => {
    // Takes the last result away first, so that it is not read as that of the test now running.
    setPrueba(null)
    // A failed request becomes a result like any other: it shows in the same box, and the steps
    // after it still run.
    const resultado = await llamarIntegraciones<ResultadoDePrueba>({ action: 'test', provider: id }).catch(
      (fallo: Error) => ({ ok: false, detail: fallo.message }),
    )
    setPrueba(resultado)
    // What the service said of the account stands on its row.
    onDuda()
  })

  // The switch needs an account that is configured or already on, so one that is on can be
  // switched off even when its settings are gone.
  return (
    <section aria-labelledby={titulo}>
      <div className="flex items-start gap-3 pr-4">
        <button
          type="button"
          aria-expanded={abierta}
          aria-controls={cuerpo}
          onClick={() => setAbierta(!abierta)}
          className="flex min-w-0 flex-1 items-start gap-3 rounded-xl py-3 pl-4 text-left"
        >
          <span className="min-w-0 flex-1">
            <span className="flex flex-wrap items-center gap-x-2 gap-y-1">
              <span id={titulo} className="font-medium">
                {nombre}
              </span>
              {(encendida || configurada) && (
                <Insignia tono={problema ? 'alerta' : encendida ? 'exito' : 'neutro'}>
                  {problema?.estado ?? (encendida ? 'Encendida' : 'Apagada')}
                </Insignia>
              )}
            </span>
            <span className="mt-1 block text-sm text-pretty text-muted-foreground">{descripcion}</span>
            {problema && (
              <span className="mt-1 block text-sm text-pretty text-warning">{problema.texto}</span>
            )}
            {falta.length > 0 && (
              <span className="mt-1 block text-sm text-pretty text-warning">
                Todavía no se usa. Falta: {falta.join(', ')}.
              </span>
            )}
          </span>
          <ChevronDown
            aria-hidden
            className={unirClases(
              'mt-1.5 size-4 shrink-0 text-muted-foreground transition-transform',
              abierta && 'rotate-180',
            )}
          />
        </button>
        <Interruptor
          aria-label={`Encender ${nombre}`}
          valor={encendida}
          disabled={guardando || !(configurada || encendida)}
          onCambio={(encender) => void guardarCambios(encender)}
          className="mt-3"
        />
      </div>
      {abierta && (
        <form id={cuerpo} onSubmit={alEnviar} noValidate className="grid min-w-0 gap-5 border-t p-4">
          {id === 'stripe' && <StripeConnect cuenta={fila?.config.account_id} informacion={informacion} />}
          {campos.map((campo) => (
            <CampoIntegracion
              key={campo.clave}
              campo={campo}
              valor={valores[campo.clave] ?? valorGuardado(fila, campo.clave)}
              onCambio={(valor) => setValores((antes) => ({ ...antes, [campo.clave]: valor }))}
            />
          ))}
          {llaves.map((llave) => (
            <LlaveIntegracion
              key={llave.clave}
              llave={llave}
              pista={fila?.secret_hint[llave.clave]}
              escrita={secretos[llave.clave] ?? ''}
              onEscribir={(escrita) => setSecretos((antes) => ({ ...antes, [llave.clave]: escrita }))}
              guardando={guardando}
              onBorrar={() => void guardar({ secret: { [llave.clave]: null } }, 'Llave borrada')}
            />
          ))}
          {webhooks && informacion && (
            <div className="grid gap-3">
              <p className="text-sm font-medium">Configura esta URL en el proveedor</p>
              {webhooks.map(({ clave, etiqueta }) => {
                // A webhook for which the platform names no address is left out, label and all.
                const direccion = informacion.webhooks[clave]
                return (
                  direccion && (
                    <div key={clave} className="grid gap-1.5">
                      <p className="text-sm text-muted-foreground">{etiqueta}</p>
                      <CampoCopiable aria-label={etiqueta} valor={direccion} />
                    </div>
                  )
                )
              })}
            </div>
          )}
          {ayuda && <p className="text-sm text-pretty text-muted-foreground">{ayuda}</p>}
          {prueba && (
            <p
              role="status"
              className={unirClases(
                'rounded-lg px-4 py-3 text-sm text-pretty',
                prueba.ok ? 'bg-success/12 text-success' : 'bg-destructive/12 text-destructive',
              )}
            >
              {prueba.ok ? 'Conexión correcta' : 'No se pudo conectar'}
              {prueba.detail && `: ${prueba.detail}`}
            </p>
          )}
          <div className="flex flex-wrap justify-end gap-2">
            {sePrueba && (
              // On the frame, since a disabled button shows no hint.
              <span title={hayCambios ? 'Guarda antes de probar' : undefined} className="grid max-sm:flex-1">
                <Button
                  type="button"
                  variant="outline"
                  ocupado={probando}
                  disabled={hayCambios || !configurada}
                  onClick={probar}
                >
                  Probar conexión
                </Button>
              </span>
            )}
            <Button type="submit" ocupado={guardando} disabled={!hayCambios} className="max-sm:flex-1">
              Guardar
            </Button>
          </div>
        </form>
      )}
    </section>
  )
}
