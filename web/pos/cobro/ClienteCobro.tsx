import { nombreClubLealtad } from '@/core/empresa/empresaActual.ts'
import { largoTelefono } from '@/core/texto/largoTelefono.ts'
import { esTelefono, siEsDeFuera, telefonoDiezDigitos } from '@/core/texto/telefono.ts'
import { claveDeClub, type EstadoClubCobro, empiezaComoTarjeta } from '@/pos/club/EstadoClubCobro.ts'
import { PanelClubCobro } from '@/pos/club/PanelClubCobro.tsx'
import { Button } from '@/ui/Button.tsx'
import { Campo } from '@/ui/Campo.tsx'
import { Entrada } from '@/ui/Entrada.tsx'

/** Who buys, as the cashier has typed it. */
export interface ClienteEscrito {
  /** A mobile number or a card code of the club. */
  readonly dato: string
  readonly nombre: string
  /** Null until the customer was asked. */
  readonly aceptaPromos: boolean | null
}

export const SIN_CLIENTE: ClienteEscrito = { dato: '', nombre: '', aceptaPromos: null }

export interface ClienteLeido {
  /** All digits of the number, or what there is of them. */
  readonly telefono: string
  readonly esTarjeta: boolean
  readonly invalido: boolean
  readonly faltaPreguntar: boolean
}

export function leerCliente({ dato, aceptaPromos }: ClienteEscrito, club: EstadoClubCobro): ClienteLeido {
  const esTarjeta = empiezaComoTarjeta(dato)
  const telefono = esTarjeta ? (club.cliente?.telefono ?? '') : telefonoDiezDigitos(dato)
  return {
    telefono,
    esTarjeta,
    invalido: !esTarjeta && telefono.length > 0 && !esTelefono(telefono),
    faltaPreguntar: !esTarjeta && esTelefono(telefono) && aceptaPromos === null,
  }
}

/** Nothing can be charged before the question is answered, and it may appear below the edge. */
function ponerALaVista(pregunta: HTMLElement | null) {
  pregunta?.scrollIntoView({ block: 'nearest' })
}

interface ClienteCobroProps {
  /** The number that the account came with, and whose it is; then nothing is asked. */
  readonly telefonoDeCuenta: string | null
  readonly clienteDeCuenta: string | null
  readonly escrito: ClienteEscrito
  readonly onEscrito: (cambios: Partial<ClienteEscrito>) => void
  readonly club: EstadoClubCobro
  readonly onClub: (club: EstadoClubCobro) => void
  readonly topeClub: number
  readonly conDescuento: boolean
}

/** Invites the customer to the loyalty club and lets a member pay with their balance. */
export function ClienteCobro({
  telefonoDeCuenta,
  clienteDeCuenta,
  escrito,
  onEscrito,
  club,
  onClub,
  topeClub,
  conDescuento,
}: ClienteCobroProps) {
  const panel = (dato: string) => (
    <PanelClubCobro
      dato={dato}
      customerId={clienteDeCuenta}
      maxUsable={topeClub}
      baseGanancia={topeClub}
      conDescuento={conDescuento}
      valor={club}
      onCambio={onClub}
    />
  )
  const { esTarjeta, telefono, invalido } = leerCliente(escrito, club)
  const tarjetaAjena =
    esTarjeta && club.cliente?.encontrado === false && 'No encontramos esa tarjeta del Club.'
  if (clienteDeCuenta) return panel('')
  if (telefonoDeCuenta) {
    const tarjeta = claveDeClub(escrito.dato)
    return (
      <section className="grid gap-3">
        {panel(tarjeta ?? telefonoDeCuenta)}
        {(club.cliente?.pide_tarjeta || escrito.dato) && (
          <Campo etiqueta="Código de su tarjeta" error={tarjetaAjena || undefined}>
            <Entrada
              autoComplete="off"
              maxLength={24}
              placeholder="CL-0000-0000"
              value={escrito.dato}
              onChange={(evento) => onEscrito({ dato: evento.target.value })}
            />
          </Campo>
        )}
      </section>
    )
  }

  return (
    <section className="grid gap-3 rounded-xl border p-4">
      <p className="text-sm font-semibold">¿Es miembro de {nombreClubLealtad()} o quiere unirse?</p>
      <div className="grid gap-3">
        <Campo
          etiqueta="Celular o tarjeta"
          error={
            (invalido &&
              `Deben ser ${largoTelefono()} dígitos (o déjalo vacío).${siEsDeFuera(escrito.dato)}`) ||
            tarjetaAjena ||
            undefined
          }
          ayuda={
            !escrito.dato &&
            'Pídele su celular: acumula saldo para su próxima compra. Si no quiere, déjalo vacío.'
          }
        >
          <Entrada
            inputMode={esTarjeta ? 'text' : 'tel'}
            autoComplete="off"
            maxLength={24}
            placeholder={`${largoTelefono()} dígitos o CL-0000-0000`}
            value={escrito.dato}
            onChange={(evento) => onEscrito({ dato: evento.target.value })}
          />
        </Campo>
        <Campo etiqueta="Nombre">
          <Entrada
            autoComplete="off"
            disabled={esTarjeta}
            value={escrito.nombre}
            onChange={(evento) => onEscrito({ nombre: evento.target.value })}
          />
        </Campo>
      </div>
      {!esTarjeta && esTelefono(telefono) && (
        <div ref={ponerALaVista} className="grid scroll-m-4 gap-2">
          <p className="text-sm">Pregúntale: ¿le mandamos nuestras promociones por WhatsApp?</p>
          <div className="grid grid-cols-2 gap-2">
            {[true, false].map((acepta) => (
              <Button
                key={String(acepta)}
                variant={escrito.aceptaPromos === acepta ? 'default' : 'outline'}
                aria-pressed={escrito.aceptaPromos === acepta}
                onClick={() => onEscrito({ aceptaPromos: acepta })}
              >
                {acepta ? 'Sí quiere promos' : 'No quiere'}
              </Button>
            ))}
          </div>
        </div>
      )}
      {panel(escrito.dato)}
    </section>
  )
}
