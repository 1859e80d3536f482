/*
 * Records that a month's profit was distributed, or shows the existing record and lets an
 * administrator annul it. Which of the two appears depends on registrado alone. Registering goes
 * in three steps that each can stop it: the month is read again, the person confirms the amount,
 * and the record is written. The figures arrive finished in datos, so this part decides only
 * whether they may be registered now.
 */
import { clienteBackend } from '@/core/backend/clienteBackend.ts'
import { limiteDeEspera } from '@/core/conexion/limiteDeEspera.ts'
import { formatearMoneda } from '@/core/dinero/formatearMoneda.ts'
import { fechaEnZona } from '@/core/fechas/fechaEnZona.ts'
import { nombreDeMes } from '@/core/fechas/meses.ts'
import { useAuth } from '@/core/sesion/useAuth.ts'
import { diaYMes, finDeMes } from '@/finance/libros/fechasDeLibros.ts'
import { useEscritura } from '@/finance/libros/useEscritura.ts'
import type { RepartoRegistrado } from '@/finance/reparto/leerReparto.ts'
import { type RepartoPorRegistrar, registrarReparto } from '@/finance/reparto/registrarReparto.ts'
import { Button } from '@/ui/Button.tsx'
import { confirmar } from '@/ui/confirmar.tsx'

/** Written down in both places, a payment would leave the bank twice. */
const DONDE_SE_PAGA =
  'Cuando pagues a cada socio, anótalo una sola vez: en Inversión, “Repartos a socios”, o como “Retiro de socio” en los saldos si no es inversionista.'

interface RegistroDelRepartoProps {
  readonly sucursal: string
  readonly mes: string
  readonly hoy: string
  /**
   * Undefined while the month has no record; that is what brings up the register button instead of
   * the summary.
   */
  readonly registrado: RepartoRegistrado | undefined
  /** What was distributed too much, by the figures that the month has since it was corrected. */
  readonly deMas: number
  /**
   * The calculated distribution along with the settings, the available money and the pending items
   * it was based on.
   */
  readonly datos: RepartoPorRegistrar
  /** Nothing is missing in the month, or the administrator distributes all the same. */
  readonly aceptado: boolean
  /** Reads the month again, and refuses what has changed since it was shown. */
  readonly comprobar: () => Promise<Error | null>
  /**
   * Called only after a successful write, so that the parent can withdraw its consent to go ahead
   * with things missing.
   */
  readonly onRegistrado: () => void
}

/** Says that a month was distributed, and when. The money itself moves elsewhere. */
export function RegistroDelReparto({
  sucursal,
  mes,
  hoy,
  registrado,
  deMas,
  datos,
  aceptado,
  comprobar,
  onRegistrado,
}: RegistroDelRepartoProps) {
  const esAdmin = useAuth().role === 'admin'
  const { ocupado, escribir, borrar } = useEscritura()
  const nombre = nombreDeMes(mes)
  // Both dates are year-month-day text, which sorts in the order of time. For January, 2027-01-30
  // allows nothing, 2027-01-31 allows it by equality, and 2027-02-01 because the month has ended.
  const yaTermino = finDeMes(mes) < hoy
  const sePuede = yaTermino || finDeMes(mes) === hoy

  // The check comes before the question, so nobody is asked to confirm figures that have changed
  // meanwhile. All steps use the datos of the render in which the button was pressed: the amount
  // in the question is the one that gets registered. A refusal or a cancelled dialog leaves
  // everything as it was.
  async function registrar(): Promise<void> {
    if (!(await escribir(comprobar))) return
    const seguro = await confirmar({
      titulo: `¿Registrar el reparto de ${nombre.toLowerCase()} por ${formatearMoneda(datos.repartible)}?`,
      texto: `El sistema no mueve dinero: solo deja constancia. ${DONDE_SE_PAGA}`,
      accion: 'Registrar',
    })
    if (!seguro) return
    const hecho = await escribir(() => registrarReparto(sucursal, mes, datos), 'Reparto registrado')
    if (hecho) onRegistrado()
  }

  const anular = () =>
    borrar(
      {
        titulo: `¿Anular el reparto registrado de ${nombre.toLowerCase()}?`,
        texto: 'El mes sigue cerrado hasta que lo reabras en Inversión.',
        accion: 'Anular',
      },
      async () => {
        // Both columns are needed to hit one record: by branch alone, the delete would take the
        // distributions of its other months too.
        const { error } = await clienteBackend
          .from('repartos_mes')
          .delete()
          .match({ branch_id: sucursal, mes })
          .abortSignal(limiteDeEspera())
        return error
      },
      'Reparto anulado',
    )

  if (registrado) {
    return (
      <div className="flex flex-wrap items-center justify-between gap-3 rounded-xl border bg-card px-4 py-3">
        <div className="grid min-w-0 flex-1 basis-80 gap-1 text-sm text-pretty">
          <p>
            Reparto de {nombre} registrado por <strong>{formatearMoneda(registrado.datos.repartible)}</strong>{' '}
            el {diaYMes(fechaEnZona(registrado.registrado_at))}.
          </p>
          {deMas > 0 && (
            <p className="text-warning">
              El mes se corrigió después: se repartieron <strong>{formatearMoneda(deMas)}</strong> de más.
            </p>
          )}
          <p className="text-muted-foreground">{DONDE_SE_PAGA}</p>
        </div>
        {esAdmin && (
          <Button variant="outline" ocupado={ocupado} onClick={() => void anular()}>
            Anular
          </Button>
        )}
      </div>
    )
  }
  // The button needs all four conditions together: an administrator, a month at its last day or
  // past it, percentages that add up to exactly 100, and nothing pending or the pending items
  // accepted. Partners with 60 and 39.99 keep it disabled.
  return (
    <div className="flex flex-wrap items-center justify-between gap-3">
      <p className="text-sm text-pretty text-muted-foreground">
        {sePuede
          ? 'Solo deja constancia y cierra el mes si ya terminó: el dinero se mueve fuera del sistema.'
          : 'El mes en curso solo se registra en su último día.'}
      </p>
      <Button
        size="lg"
        className="max-sm:w-full"
        ocupado={ocupado}
        disabled={!(esAdmin && sePuede && datos.sumaPorcentajes === 100 && aceptado)}
        onClick={() => void registrar()}
      >
        Registrar reparto
      </Button>
    </div>
  )
}
