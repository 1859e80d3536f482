import { useQuery } from '@tanstack/react-query'
import { Crown, X } from 'lucide-react'
import { type ReactNode, useEffect, useEffectEvent, useState } from 'react'
import { conForma } from '@/core/backend/conForma.ts'
import { rpcSeguro } from '@/core/backend/rpcSeguro.ts'
import { esErrorDeRed } from '@/core/conexion/esErrorDeRed.ts'
import { mensajeDeError } from '@/core/conexion/mensajeDeError.ts'
import { useReintento } from '@/core/conexion/useReintento.ts'
import { formatearImporte } from '@/core/dinero/formatearMoneda.ts'
import { redondearCentavos } from '@/core/dinero/redondearCentavos.ts'
import { comoEnMexico, nombreClubLealtad } from '@/core/empresa/empresaActual.ts'
import { ReunirCuentas } from '@/ordering/clientes/ReunirCuentas.tsx'
import {
  type ClienteClub,
  claveDeClub,
  type EstadoClubCobro,
  gananciaClub,
  porcentajeClub,
  SIN_CLUB,
} from '@/pos/club/EstadoClubCobro.ts'
import { UsarSaldo } from '@/pos/club/UsarSaldo.tsx'
import { BotonIcono } from '@/ui/BotonIcono.tsx'
import { Button } from '@/ui/Button.tsx'
import { Casilla } from '@/ui/Casilla.tsx'
import { Insignia } from '@/ui/Insignia.tsx'

interface PanelClubCobroProps {
  /** A mobile number or card code, complete or on its way. */
  readonly dato: string
  /** Whose the account is already, whatever its number finds. */
  readonly customerId?: string | null
  /** The most balance usable now. */
  readonly maxUsable: number
  /** What the purchase earns on. */
  readonly baseGanancia: number
  /** A purchase with a discount earns nothing. */
  readonly conDescuento: boolean
  readonly valor: EstadoClubCobro
  readonly onCambio: (estado: EstadoClubCobro) => void
}

/** The customer's loyalty club at the till: what they have, what they earn, and the way to pay with it. */
export function PanelClubCobro({ dato, customerId = null, valor, onCambio, ...resto }: PanelClubCobroProps) {
  const clave = customerId ?? claveDeClub(dato)
  const { data, error, isFetching, refetch } = useQuery({
    queryKey: ['club-cobro', clave],
    enabled: clave !== null,
    // The balance may have been spent at another till a moment ago.
    gcTime: 0,
    // Never asked again by itself: when the cashier came back to this page, the answer would take the typed code away.
    staleTime: Number.POSITIVE_INFINITY,
    retry: false,
    queryFn: async () => {
      const { data: cliente, error: fallo } = await rpcSeguro('club_buscar', {
        p_dato: clave ?? '',
        p_customer: customerId,
      })
      if (fallo) throw fallo
      return conForma<ClienteClub>(cliente)
    },
  })

  // Repeated by itself: where the number came with the account, the cashier has nothing to type that would ask again.
  useReintento(esErrorDeRed(error), refetch)

  const encontrado = clave === null ? null : (data ?? null)
  const alEncontrar = useEffectEvent(() => {
    if (encontrado?.customer_id !== valor.cliente?.customer_id || !encontrado) {
      onCambio(encontrado ? { ...SIN_CLUB, cliente: encontrado } : SIN_CLUB)
    }
  })
  // biome-ignore lint/correctness/useExhaustiveDependencies: another customer, or none, ends what the last one allowed
  useEffect(() => alEncontrar(), [encontrado])

  if (clave === null) return null
  if (isFetching) return <Recuadro>Buscando en el Club…</Recuadro>
  if (error) return <Recuadro alerta>{mensajeDeError(error)}</Recuadro>
  if (!encontrado?.encontrado || !encontrado.activo) return null
  const Cliente = encontrado.miembro ? Miembro : PorInscribir
  return (
    <Recuadro>
      {encontrado.pide_tarjeta && (
        <p className="font-medium">
          Alguien se inscribió en el sitio con este celular. Si es él, escribe el código CL- de su tarjeta.
        </p>
      )}
      <Cliente key={clave} cliente={encontrado} valor={valor} onCambio={onCambio} {...resto} />
      {encontrado.en_caja && encontrado.customer_id && (
        <ReunirCuentas
          cliente={encontrado.customer_id}
          enCaja={encontrado.en_caja}
          onReunidas={() => void refetch()}
        />
      )}
    </Recuadro>
  )
}

type PanelDeClienteProps = Omit<PanelClubCobroProps, 'dato' | 'customerId'> & {
  readonly cliente: ClienteClub
}

function Miembro({ cliente, maxUsable, baseGanancia, conDescuento, valor, onCambio }: PanelDeClienteProps) {
  const [usando, setUsando] = useState(false)
  const gana = conDescuento ? 0 : gananciaClub(cliente, baseGanancia - valor.monto)
  const usable = Math.max(0, redondearCentavos(Math.min(cliente.saldo, maxUsable)))

  return (
    <>
      <div className="flex items-start justify-between gap-3">
        <div>
          <p className="flex items-center gap-2 font-semibold">
            <Crown aria-hidden className="size-4 text-enfasis" />
            {nombreClubLealtad()}
            <Insignia>{cliente.nivel === 'oro' ? 'Oro' : 'Clásico'}</Insignia>
          </p>
          <p className="text-muted-foreground">
            {cliente.nombre} · {cliente.codigo}
          </p>
        </div>
        <p className="text-right">
          <span className="block text-xs text-muted-foreground">Saldo</span>
          <span className="font-semibold tabular-nums">{formatearImporte(cliente.saldo)}</span>
        </p>
      </div>
      {gana > 0 && (
        <p>
          Con esta compra gana <strong className="tabular-nums">{formatearImporte(gana)}</strong> (
          {porcentajeClub(cliente)} %).
        </p>
      )}
      {conDescuento && <p>Esta compra lleva descuento: no genera cashback.</p>}
      {valor.monto > 0 ? (
        <p className="flex items-center justify-between gap-2 rounded-lg bg-success/12 pl-3 text-success">
          <span>Usa {formatearImporte(valor.monto)} de su saldo</span>
          <BotonIcono
            icono={X}
            etiqueta="No usar saldo"
            onClick={() => onCambio({ ...valor, monto: 0, autorizacion: null })}
          />
        </p>
      ) : !cliente.puede_usar ? (
        <p className="text-muted-foreground">
          Puede usar su saldo desde {formatearImporte(cliente.minimo_uso ?? comoEnMexico(50))}.
        </p>
      ) : (
        usable > 0 &&
        (usando ? (
          <UsarSaldo
            customerId={cliente.customer_id ?? ''}
            maximo={usable}
            conCuenta={cliente.con_cuenta !== false}
            onAutorizado={(monto, autorizacion) => {
              setUsando(false)
              onCambio({ ...valor, monto, autorizacion })
            }}
            onCancelar={() => setUsando(false)}
          />
        ) : (
          <Button variant="outline" onClick={() => setUsando(true)}>
            Usar saldo (hasta {formatearImporte(usable)})
          </Button>
        ))
      )}
    </>
  )
}

function PorInscribir({ cliente, baseGanancia, conDescuento, valor, onCambio }: PanelDeClienteProps) {
  const bono = cliente.bono_bienvenida ?? 0
  return (
    <>
      <Casilla valor={valor.inscribir} onCambio={(inscribir) => onCambio({ ...valor, inscribir })}>
        Inscribir a {nombreClubLealtad()}
      </Casilla>
      <p className="text-muted-foreground">
        {conDescuento
          ? 'Esta compra lleva descuento y no genera cashback, pero desde la próxima gana.'
          : `Gana ${formatearImporte(gananciaClub(cliente, baseGanancia))} con esta compra`}
        {bono > 0 &&
          ` · bono de ${formatearImporte(bono)} en su primera compra de ${formatearImporte(cliente.bono_compra_min ?? 0)} o más`}
      </p>
    </>
  )
}

function Recuadro({ alerta, children }: { readonly alerta?: boolean; readonly children: ReactNode }) {
  return (
    <div
      role={alerta ? 'alert' : 'status'}
      className={`grid gap-2 rounded-xl border p-3 text-sm ${alerta ? 'text-destructive' : ''}`}
    >
      {children}
    </div>
  )
}
