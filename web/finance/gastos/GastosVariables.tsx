/*
 * Shows a branch's expenses for a month, for all months, or just the debts still open, with the
 * total of whichever list is on screen. The month's expenses, the debts, the known creditors and
 * the counts of receipt lines are read separately and meet in the rows. Rows hand their actions
 * back here, where paying and deleting write directly, while editing and the breakdown open
 * dialogs. The dialogs are driven by state that holds the chosen expense, and saving one may move
 * the list to another month.
 */
import { CirclePlus, ReceiptText } from 'lucide-react'
import { useState } from 'react'
import { AvisoDeLectura } from '@/core/backend/AvisoDeLectura.tsx'
import { SIN_FILA } from '@/core/backend/codigosDeRechazo.ts'
import { borrarFila, fijarEnFila } from '@/core/backend/filas.ts'
import { redondearCentavos } from '@/core/dinero/redondearCentavos.ts'
import { fechaHoyEnZona } from '@/core/fechas/fechaHoyEnZona.ts'
import { mesPedido } from '@/core/fechas/mesPedido.ts'
import { useBranch } from '@/core/sucursal/useBranch.ts'
import { DialogoGasto } from '@/finance/gastos/DialogoGasto.tsx'
import { DesgloseTicket } from '@/finance/gastos/desglose/DesgloseTicket.tsx'
import { deudasPorAcreedor } from '@/finance/gastos/deudasPorAcreedor.ts'
import { FilaGasto } from '@/finance/gastos/FilaGasto.tsx'
import {
  type Gasto,
  leerAcreedores,
  leerDeudas,
  leerGastos,
  leerPartidasDeGastos,
} from '@/finance/gastos/Gasto.ts'
import { SelectorMesGastos } from '@/finance/gastos/SelectorMesGastos.tsx'
import { textoDeDeudas } from '@/finance/gastos/textosDeGasto.ts'
import { useEscritura } from '@/finance/libros/useEscritura.ts'
import { useLibro, useLibrosCambiados } from '@/finance/libros/useLibro.ts'
import { CabeceraRegistros } from '@/finance/registros/CabeceraRegistros.tsx'
import { TitulosRegistro } from '@/finance/registros/FilaRegistro.tsx'
import { Button } from '@/ui/Button.tsx'
import { confirmar } from '@/ui/confirmar.tsx'
import { EsqueletoLista } from '@/ui/EsqueletoLista.tsx'
import { EstadoVacio } from '@/ui/EstadoVacio.tsx'
import { Tabla } from '@/ui/Tabla.tsx'
import { usePorTramos } from '@/ui/usePorTramos.tsx'

/** What the branch spends day by day, and what of it is still owed. */
export default function GastosVariables() {
  const { currentBranchId } = useBranch()
  // A month asked for from outside wins over the current one, which is cut from today's date:
  // "2027-03-17" gives "2027-03".
  const [mes, setMes] = useState(() => mesPedido() ?? fechaHoyEnZona().slice(0, 7))
  // The month is part of the key, so choosing another one reads its own list instead of showing
  // the rows of the last.
  const gastos = useLibro({ clave: ['gastos', mes], leer: (branchId) => leerGastos(branchId, mes) })
  const { datos: acreedores = [] } = useLibro({ clave: ['acreedores'], leer: leerAcreedores })
  const deudas = useLibro({ clave: ['deudas'], leer: leerDeudas })
  const { datos: partidas } = useLibro({ clave: ['partidas'], leer: leerPartidasDeGastos })
  const librosCambiados = useLibrosCambiados()
  const { ocupado, escribir, borrar } = useEscritura()
  const [soloPendientes, setSoloPendientes] = useState(false)
  // Null means that the form is closed, which is why a new expense needs a value of its own,
  // "nuevo".
  const [editado, setEditado] = useState<Gasto | 'nuevo' | null>(null)
  const [desglosado, setDesglosado] = useState<Gasto | null>(null)

  const porPagar = deudas.datos ?? []
  // Also asks for open debts: once the last one is paid, the list goes back to the month by itself
  // rather than staying on an empty view whose button has vanished.
  const enPendientes = soloPendientes && porPagar.length > 0
  const lista = enPendientes ? porPagar : (gastos.datos ?? [])
  // Tells "nothing read yet" from "nothing there". The pending view already has its rows, and
  // without a branch there is nothing to wait for; otherwise an undefined list keeps the
  // placeholder on screen and the total blank.
  const leidos = enPendientes || !currentBranchId || gastos.datos !== undefined
  const { visibles, verMas } = usePorTramos(lista)
  // Adds up the whole list, not just the rows drawn so far. Rounding at each step keeps fractions
  // of a cent from piling up: 0.1 + 0.2 stays 0.3.
  const total = lista.reduce((suma, { amount }) => redondearCentavos(suma + amount), 0)

  // Sets the payment date to today, or back to null to undo. Only paying asks first; a declined
  // question ends before anything is written. The former date is taken from the row as it was on
  // screen, for the comparison made in the write.
  async function pagar({ id, por_pagar_a, pagado_en: antes }: Gasto, pagado: boolean): Promise<void> {
    const pregunta = {
      titulo: `¿Marcar como pagado a ${por_pagar_a}?`,
      // Written down as an expense of its own, a part of it would count twice.
      texto:
        'Si solo abonaste, deja en este gasto lo que abonaste y anota el resto como otro pendiente, con la misma fecha.',
      accion: 'Marcar pagado',
    }
    if (pagado && !(await confirmar(pregunta))) return
    const pagado_en = pagado ? fechaHoyEnZona() : null
    const marcar = async () => {
      // Sends the former pagado_en along with the new one. If the row no longer matches, the code
      // SIN_FILA comes back, and it is replaced by a text that warns against paying twice; other
      // errors pass through unchanged.
      const error = await fijarEnFila('expenses', id, { pagado_en }, { pagado_en: antes })
      // Two people may have paid the same debt; or the browser has sent this twice, and it was himself.
      return error?.code === SIN_FILA
        ? new Error('ya se había cambiado. Si no fuiste tú, revisa quién lo pagó, para no pagarlo dos veces.')
        : error
    }
    // Takes marcar as a function and its error as a returned value; the text is put before the
    // message, which is why the one above begins in lower case.
    await escribir(marcar, undefined, 'Error al guardar: ')
  }

  const eliminar = ({ id, name }: Gasto) =>
    borrar(
      { titulo: '¿Eliminar este gasto?', texto: name, accion: 'Eliminar' },
      () => borrarFila('expenses', id),
      undefined,
      'Error al eliminar: ',
    )

  return (
    <section className="@container grid grid-cols-1 gap-4">
      <CabeceraRegistros
        eleccion={
          enPendientes ? (
            <h2 className="font-semibold">Pendientes de pago</h2>
          ) : (
            <SelectorMesGastos valor={mes} onCambio={setMes} />
          )
        }
        etiqueta={enPendientes ? 'Total por pagar' : 'Total de gastos'}
        total={leidos ? total : null}
      >
        <Button disabled={!currentBranchId} onClick={() => setEditado('nuevo')} className="max-sm:w-full">
          <CirclePlus aria-hidden />
          Nuevo Gasto
        </Button>
      </CabeceraRegistros>
      {porPagar.length > 0 && (
        <div className="flex items-center gap-x-3 rounded-xl bg-warning/14 py-1.5 pr-1.5 pl-4 text-sm max-sm:flex-col max-sm:items-stretch max-sm:pl-1.5">
          <p className="grow py-1.5 max-sm:px-2.5">
            <strong className="font-semibold">Por pagar:</strong> {textoDeDeudas(deudasPorAcreedor(porPagar))}
          </p>
          <Button
            variant="outline"
            size="sm"
            onClick={() => setSoloPendientes(!enPendientes)}
            className="pointer-coarse:h-11"
          >
            {enPendientes ? 'Ver todos' : 'Ver pendientes'}
          </Button>
        </div>
      )}
      <AvisoDeLectura falla={gastos.falla || deudas.falla} />
      {!leidos ? (
        <EsqueletoLista />
      ) : lista.length === 0 ? (
        <EstadoVacio icono={ReceiptText} titulo="No hay gastos en este periodo" />
      ) : (
        <Tabla>
          <TitulosRegistro nombre="Nombre" comprobante="Evidencia" />
          <tbody>
            {visibles.map((gasto) => (
              <FilaGasto
                key={gasto.id}
                gasto={gasto}
                partidas={partidas?.[gasto.id]}
                ocupado={ocupado}
                onPagar={(pagado) => void pagar(gasto, pagado)}
                onDesglose={() => setDesglosado(gasto)}
                onEditar={() => setEditado(gasto)}
                onEliminar={() => void eliminar(gasto)}
              />
            ))}
          </tbody>
        </Tabla>
      )}
      {verMas}
      {editado && currentBranchId && (
        <DialogoGasto
          branchId={currentBranchId}
          gasto={editado === 'nuevo' ? null : editado}
          acreedores={acreedores}
          onGuardado={(fecha) => {
            // Follows the saved expense to its month, so that it is in view: saving one dated
            // 2027-02-10 while March is shown moves the list to "2027-02". With all months shown
            // there is nowhere to move.
            if (mes !== 'todos') setMes(fecha.slice(0, 7))
            librosCambiados()
          }}
          onCerrar={() => setEditado(null)}
        />
      )}
      {desglosado && (
        <DesgloseTicket
          gastoId={desglosado.id}
          titulo={desglosado.supplier || desglosado.name}
          onCerrar={() => setDesglosado(null)}
        />
      )}
    </section>
  )
}
