/*
 * Reads a customer's club state with one RPC and shows the balance, today's rate, the recent
 * spending and the latest movements. Administrators can also enrol the customer or adjust the
 * balance. Neither action works out the new state locally: it is read again from the backend,
 * which stays the source of the figures. When the state names a till account, the offer to join it
 * is shown as well, and the outcome goes to the parent through onReunido.
 */
import { useQuery } from '@tanstack/react-query'
import { LoaderCircle, Sparkles } from 'lucide-react'
import { useState } from 'react'
import { clienteBackend } from '@/core/backend/clienteBackend.ts'
import { conForma } from '@/core/backend/conForma.ts'
import { rpcSeguro } from '@/core/backend/rpcSeguro.ts'
import { useEnvioUnico } from '@/core/backend/useEnvioUnico.ts'
import { mensajeDeError } from '@/core/conexion/mensajeDeError.ts'
import { formatearCambio, formatearMoneda } from '@/core/dinero/formatearMoneda.ts'
import { idEmpresaActual, nombreClubLealtad } from '@/core/empresa/empresaActual.ts'
import { formatearFecha } from '@/core/fechas/formatearFecha.ts'
import { useAuth } from '@/core/sesion/useAuth.ts'
import { CifrasCliente } from '@/ordering/clientes/CifrasCliente.tsx'
import { ReunirCuentas } from '@/ordering/clientes/ReunirCuentas.tsx'
import { type EstadoClub, type MovimientoClub, nombreDeNivel } from '@/ordering/club/EstadoClub.ts'
import { avisar } from '@/ui/avisos.tsx'
import { Button } from '@/ui/Button.tsx'
import { Entrada } from '@/ui/Entrada.tsx'
import { esImporte, leerImporte, limpiarImporte } from '@/ui/importe.ts'
import { unirClases } from '@/ui/unirClases.ts'

/**
 * The keys are plain strings, so a tipo without an entry here is possible; Movimientos then shows
 * the tipo itself.
 */
const MOVIMIENTOS: Readonly<Record<string, string>> = {
  gana: 'Cashback',
  usa: 'Usó saldo',
  bono: 'Bono',
  vence: 'Venció',
  ajuste: 'Ajuste',
  reverso: 'Cancelación',
}
/**
 * The panel takes this many from the head of the list, so which movements are seen depends on the
 * order in which the backend sends them.
 */
const MOVIMIENTOS_VISIBLES = 12

/**
 * A failed call rejects, which leaves the query without data; after a failed first read the panel
 * therefore draws nothing.
 */
async function leerClub(cliente: string): Promise<EstadoClub> {
  const { data } = await clienteBackend
    .rpc('club_estado', { p_company: idEmpresaActual() ?? '', p_customer: cliente })
    .throwOnError()
  return conForma<EstadoClub>(data)
}

interface PanelClubClienteProps {
  readonly cliente: string
  readonly onReunido: () => void
}

/** What a customer has in the loyalty club, for those who may change it. */
export function PanelClubCliente({ cliente, onReunido }: PanelClubClienteProps) {
  const { role } = useAuth()
  // The key holds the customer's id, so each customer has his own cached state.
  const {
    data: club,
    isPending,
    refetch,
  } = useQuery({
    queryKey: ['club-cliente', cliente],
    queryFn: () => leerClub(cliente),
  })
  const [ocupado, setOcupado] = useState(false)
  // These two roles get the controls for enrolling and adjusting; others see the same figures
  // without them.
  const administra = role === 'admin' || role === 'co_admin'

  // True only until there is a first result. A refetch after an action keeps the old figures on
  // screen instead of returning to the spinner. The hooks must stay above this return, since React
  // needs them called in the same order on each render.
  if (isPending) {
    return (
      <p role="status" className="flex items-center gap-2 text-sm text-muted-foreground">
        <LoaderCircle aria-hidden className="size-4 animate-spin" /> Club…
      </p>
    )
  }
  // A member still sees his balance where the club is not active: activo false with miembro true
  // passes. With both false, or no data, there is nothing to show.
  if (!club || !(club.activo || club.miembro)) return null

  // Enrols the customer and reads the state again; once that says miembro, the figures take the
  // place of the button.
  async function inscribir(): Promise<void> {
    setOcupado(true)
    const { error } = await rpcSeguro('club_inscribir', {
      p_company: idEmpresaActual() ?? '',
      p_customer: cliente,
      p_origen: 'admin',
    })
    // rpcSeguro hands its error back in the result, so this line frees the button after a refusal
    // as well as after a success.
    setOcupado(false)
    if (error) return avisar.error(mensajeDeError(error))
    avisar.exito('Inscrito al Club')
    await refetch()
  }

  // The till account is offered before membership is looked at, so it appears for members and
  // non-members alike.
  return (
    <section className="grid gap-3 rounded-xl border p-4">
      <h3 className="flex flex-wrap items-center gap-x-2 font-medium">
        <Sparkles aria-hidden className="size-4 text-enfasis" />
        {nombreClubLealtad()}
        {club.miembro && (
          <span className="ml-auto text-sm font-normal text-muted-foreground tabular-nums">
            {club.codigo} · {nombreDeNivel(club.nivel)}
          </span>
        )}
      </h3>
      {club.en_caja && <ReunirCuentas cliente={cliente} enCaja={club.en_caja} onReunidas={onReunido} />}
      {club.miembro ? (
        <>
          <CifrasCliente
            cifras={{
              Saldo: formatearMoneda(club.saldo),
              'Hoy gana': `${club.pct_hoy} %`,
              'Compra 90 días': formatearMoneda(club.gasto_ventana),
            }}
          />
          <Movimientos movimientos={club.movimientos.slice(0, MOVIMIENTOS_VISIBLES)} />
          {administra && (
            <AjusteDeSaldo
              cliente={cliente}
              ocupado={ocupado}
              onOcupado={setOcupado}
              onAjustado={() => void refetch()}
            />
          )}
        </>
      ) : (
        <div className="flex items-center justify-between gap-3 text-sm text-muted-foreground">
          No es miembro.
          {administra && (
            <Button variant="outline" ocupado={ocupado} onClick={() => void inscribir()}>
              Inscribir
            </Button>
          )}
        </div>
      )}
    </section>
  )
}

/**
 * Lists movements in the order received. Amounts from zero up are coloured as gains, and the note
 * is shown only for an 'ajuste', where it follows the label in brackets.
 */
function Movimientos({ movimientos }: { readonly movimientos: readonly MovimientoClub[] }) {
  if (movimientos.length === 0) return null
  return (
    <ul className="grid max-h-44 gap-1.5 overflow-y-auto text-sm">
      {movimientos.map(({ created_at, tipo, monto, order_number, nota }, lugar) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: two rounds that were paid together may have earned the same
        <li key={lugar} className="flex justify-between gap-3">
          <span className="min-w-0 break-words text-muted-foreground">
            {formatearFecha(created_at, { day: 'numeric', month: 'short' })} · {MOVIMIENTOS[tipo] ?? tipo}
            {order_number && ` #${order_number}`}
            {tipo === 'ajuste' && nota && ` (${nota})`}
          </span>
          <span className={unirClases('shrink-0 font-medium tabular-nums', monto >= 0 && 'text-success')}>
            {formatearCambio(monto)}
          </span>
        </li>
      ))}
    </ul>
  )
}

/**
 * The busy flag belongs to the panel, which lends it through ocupado and onOcupado, while the
 * typed amount and reason belong to the form.
 */
interface AjusteDeSaldoProps {
  readonly cliente: string
  readonly ocupado: boolean
  readonly onOcupado: (ocupado: boolean) => void
  readonly onAjustado: () => void
}

function AjusteDeSaldo({ cliente, ocupado, onOcupado, onAjustado }: AjusteDeSaldoProps) {
  const [monto, setMonto] = useState('')
  const [motivo, setMotivo] = useState('')
  // ajustar does not call onAjustado itself: it is handed to this hook, and the panel's refetch
  // depends on it.
  const enviar = useEnvioUnico(onAjustado)

  async function ajustar(): Promise<void> {
    const importe = leerImporte(monto)
    // All three must hold before anything is sent. An amount of "0" stops at the first test
    // because zero is falsy, a minus sign is admitted by conSigno, and a reason of "   " trims to
    // nothing.
    if (!importe || !esImporte(monto, { conSigno: true }) || !motivo.trim()) {
      return avisar.error('Escribe el monto (negativo para restar) y el motivo')
    }
    onOcupado(true)
    const envio = await enviar('club_ajuste', {
      p_customer: cliente,
      p_monto: importe,
      p_motivo: motivo.trim(),
    })
    onOcupado(false)
    // Returning here leaves both fields filled, so a failed adjustment can be sent again without
    // typing it anew.
    if (!envio.hecho) return avisar.error(envio.mensaje)
    avisar.exito('Saldo ajustado')
    // Emptied only after success, so a second press does not repeat the adjustment: the empty
    // amount fails the check above.
    setMonto('')
    setMotivo('')
  }

  return (
    <div className="flex flex-wrap gap-2">
      {/* A phone's keys for amounts have no minus sign. */}
      <Entrada
        aria-label="Monto del ajuste"
        placeholder="± $"
        autoComplete="off"
        value={monto}
        onChange={({ target }) => setMonto(limpiarImporte(target.value))}
        className="w-24"
      />
      <Entrada
        aria-label="Motivo del ajuste"
        placeholder="Motivo del ajuste"
        value={motivo}
        onChange={({ target }) => setMotivo(target.value)}
        className="w-0 min-w-40 grow"
      />
      <Button variant="outline" ocupado={ocupado} onClick={() => void ajustar()}>
        Ajustar
      </Button>
    </div>
  )
}
