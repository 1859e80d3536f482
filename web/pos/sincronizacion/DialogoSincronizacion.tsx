import { type ReactNode, useState } from 'react'
import { palabrasDelError } from '@/core/conexion/palabrasDelError.ts'
import { RequiereInternet } from '@/pos/caja/RequiereInternet.tsx'
import { porEnviar } from '@/pos/cola/consultasCola.ts'
import type { OperacionCola, PedidoEnCola } from '@/pos/cola/OperacionCola.ts'
import type { ColaOffline } from '@/pos/cola/useColaOffline.ts'
import {
  type ComandaPendiente,
  comandaPorImprimir,
  imprimirDespues,
} from '@/pos/offline/comandaSinInternet.ts'
import { DialogoDiferencia } from '@/pos/sincronizacion/DialogoDiferencia.tsx'
import { type AccionOperacion, OperacionRechazada } from '@/pos/sincronizacion/OperacionRechazada.tsx'
import { notaPendiente, preguntaDescartar } from '@/pos/sincronizacion/operacionesPorSubir.ts'
import { TituloOperacion } from '@/pos/sincronizacion/TituloOperacion.tsx'
import { comoSalioLaComanda } from '@/pos/ticket/avisarEnvio.ts'
import { avisar } from '@/ui/avisos.tsx'
import { Button } from '@/ui/Button.tsx'
import { confirmar } from '@/ui/confirmar.tsx'
import { Dialogo } from '@/ui/Dialogo.tsx'

interface DialogoSincronizacionProps {
  readonly abierto: boolean
  readonly onCerrar: () => void
  readonly cola: ColaOffline
  readonly enLinea: boolean
  /** Whether a drawer waits for all of it before it can be counted. */
  readonly conCaja?: boolean
}

/** What waits to be sent, and what the backend refused and a person has to settle. */
export function DialogoSincronizacion({ abierto, ...resto }: DialogoSincronizacionProps) {
  return abierto && <Sincronizando {...resto} />
}

interface EnCurso {
  readonly accion: AccionOperacion | 'sincronizar'
  readonly opId?: string
}

function Sincronizando({
  onCerrar,
  cola,
  enLinea,
  conCaja = true,
}: Omit<DialogoSincronizacionProps, 'abierto'>) {
  const [enCurso, setEnCurso] = useState<EnCurso | null>(null)
  const [diferente, setDiferente] = useState<OperacionCola | null>(null)
  const pendientes = cola.ops.filter(porEnviar)
  const { rechazadas } = cola

  async function correr(cual: EnCurso, accion: () => Promise<unknown>, exito: string): Promise<void> {
    setEnCurso(cual)
    try {
      await accion()
      avisar.exito(exito)
    } catch (causa) {
      avisar.error(palabrasDelError(causa, 'No se pudo'))
    }
    setEnCurso(null)
  }

  function reintentar({ op_id: opId }: OperacionCola, pin?: string): void {
    void correr({ accion: 'reintentar', opId }, () => cola.reintentar(opId, pin), 'Se volverá a intentar')
  }

  async function descartar(op: OperacionCola): Promise<void> {
    const { op_id: opId } = op
    if (!(await confirmar(preguntaDescartar(cola.gestor?.cadena(opId) ?? [op])))) return
    await correr({ accion: 'descartar', opId }, () => cola.descartar(opId), 'Descartado en este equipo')
  }

  function registrar({ op_id: opId }: OperacionCola, nota: string): void {
    setDiferente(null)
    void correr(
      { accion: 'diferencia', opId },
      async () => {
        const { resuelto } = await cola.registrarDiferencia(opId, nota)
        if (!resuelto) avisar.nota('Quedó registrada para que el encargado la revise.')
      },
      'Registrada como diferencia',
    )
  }

  return (
    <Dialogo
      abierto
      onCambio={onCerrar}
      titulo="Sincronización"
      descripcion={`Lo capturado sin internet se sube solo, en orden, cuando vuelve la conexión.${
        conCaja && rechazadas.length + pendientes.length > 0
          ? ' La caja no se puede cerrar hasta que todo esté sincronizado o resuelto.'
          : ''
      }`}
      pie={
        <>
          <Button variant="outline" onClick={onCerrar}>
            Cerrar
          </Button>
          <RequiereInternet activo={!enLinea}>
            <Button
              className="max-sm:w-full"
              disabled={!enLinea || pendientes.length === 0 || enCurso !== null}
              ocupado={enCurso?.accion === 'sincronizar'}
              onClick={() => void correr({ accion: 'sincronizar' }, cola.sincronizar, 'Sincronizando')}
            >
              Sincronizar ahora
            </Button>
          </RequiereInternet>
        </>
      }
    >
      <div className="grid gap-6">
        <Seccion titulo="Por resolver" cuantas={rechazadas.length} vacia="Nada rechazado.">
          {rechazadas.map((op) => (
            <OperacionRechazada
              key={op.op_id}
              op={op}
              enLinea={enLinea}
              ocupada={enCurso !== null}
              enCurso={enCurso?.opId === op.op_id ? enCurso.accion : null}
              onReintentar={(pin) => reintentar(op, pin)}
              onDiferencia={() => setDiferente(op)}
              onDescartar={() => void descartar(op)}
            />
          ))}
        </Seccion>
        <Seccion titulo="Pendientes de subir" cuantas={pendientes.length} vacia="Nada pendiente.">
          {pendientes.map((op) => {
            const nota = notaPendiente(op, rechazadas)
            return (
              <li key={op.op_id} className="grid gap-1 rounded-xl border px-4 py-3">
                <TituloOperacion op={op} />
                {nota && <p className="text-sm text-pretty text-muted-foreground">{nota}</p>}
                <ImprimirDespues op={op} ops={cola.ops} />
              </li>
            )
          })}
        </Seccion>
      </div>
      {diferente && (
        <DialogoDiferencia
          onCerrar={() => setDiferente(null)}
          onRegistrar={(nota) => registrar(diferente, nota)}
        />
      )}
    </Dialogo>
  )
}

/** For a kitchen's ticket that did not come out: the printer was off, or had no paper. */
function ImprimirDespues({
  op,
  ops,
}: {
  readonly op: OperacionCola
  readonly ops: readonly OperacionCola[]
}) {
  const [saliendo, setSaliendo] = useState<ComandaPendiente | null>(null)
  const pedido = 'batch_id' in op.payload ? op.payload : null
  const pendiente = saliendo ?? (pedido && comandaPorImprimir(pedido, ops))
  if (!pedido || !pendiente) return null

  async function imprimir(ronda: PedidoEnCola, cual: ComandaPendiente): Promise<void> {
    setSaliendo(cual)
    const resultado = await imprimirDespues(ronda, cual)
    setSaliendo(null)
    avisar[resultado.impreso ? 'exito' : 'error'](comoSalioLaComanda(resultado))
  }
  return (
    <div className="flex flex-wrap items-center justify-between gap-x-3 gap-y-1 text-sm text-warning">
      {pendiente.quizas ? 'Quizá no se imprimió la comanda.' : 'La comanda no se imprimió.'}
      <Button variant="outline" ocupado={saliendo !== null} onClick={() => void imprimir(pedido, pendiente)}>
        Imprimir comanda
      </Button>
    </div>
  )
}

interface SeccionProps {
  readonly titulo: string
  readonly cuantas: number
  readonly vacia: string
  readonly children: ReactNode
}

function Seccion({ titulo, cuantas, vacia, children }: SeccionProps) {
  return (
    <section className="grid gap-2">
      <h3 className="font-semibold">
        {titulo} ({cuantas})
      </h3>
      {cuantas > 0 ? (
        <ul className="grid gap-2">{children}</ul>
      ) : (
        <p className="text-sm text-muted-foreground">{vacia}</p>
      )}
    </section>
  )
}
