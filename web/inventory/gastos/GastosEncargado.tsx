/*
 * Shows a branch's expenses as a table with their total, and opens a form that adds one. One call
 * to leerGastos brings the rows, their count and the total; the same loader runs again when the
 * expenses subscription fires, after the form has saved, and when more rows are asked for. The
 * list grows by being read again with a larger limit, not by appending pages, so rows, count and
 * total come from the same answer. In a narrow container the date and category columns hide, and
 * their values appear under the name instead.
 */
import { CirclePlus, ReceiptText } from 'lucide-react'
import { useRef, useState } from 'react'
import { AvisoDeLectura } from '@/core/backend/AvisoDeLectura.tsx'
import { useLectura } from '@/core/backend/useLectura.ts'
import { filtroSucursal } from '@/core/cambios/suscripciones.ts'
import { useRealtimeSubscription } from '@/core/cambios/useRealtimeSubscription.ts'
import { formatearMoneda } from '@/core/dinero/formatearMoneda.ts'
import { categoriasGasto } from '@/finance/gastos/categoriasGasto.ts'
import { fechaEnLista } from '@/finance/libros/fechasDeLibros.ts'
import { etiquetaDeCategoria } from '@/finance/registros/etiquetaDeCategoria.ts'
import { VerComprobante } from '@/finance/registros/VerComprobante.tsx'
import { DialogoGasto } from '@/inventory/gastos/DialogoGasto.tsx'
import { leerGastos } from '@/inventory/gastos/Gasto.ts'
import { Button } from '@/ui/Button.tsx'
import { EsqueletoLista } from '@/ui/EsqueletoLista.tsx'
import { EstadoVacio } from '@/ui/EstadoVacio.tsx'
import { Seccion } from '@/ui/Seccion.tsx'
import { Celda, CeldaTitulo, Fila, Tabla } from '@/ui/Tabla.tsx'
import { TRAMO, VerMas } from '@/ui/usePorTramos.tsx'

/**
 * What the branch has paid, whoever wrote it down. The list may go back for years, so nothing is read until somebody
 * looks.
 */
export function GastosEncargado({ branchId }: { readonly branchId: string | null }) {
  // How many rows the next read asks for. It is a ref, so raising it draws nothing by itself; the
  // reread that follows brings the new rows. It keeps its value when branchId changes while the
  // component stays mounted.
  const limite = useRef(TRAMO)
  const {
    datos,
    falla,
    cargar: cargarGastosEncargado,
  } = useLectura({
    clave: ['encargado-gastos', branchId],
    // The limit is looked up when the read runs, so a reread set off by the subscription or the
    // form still asks for as many rows as have been unfolded. The fallback for a null branchId
    // only satisfies the type, since activa is false then.
    leer: () => leerGastos(branchId ?? '', limite.current),
    alFallar: 'No se pudieron leer los gastos',
    activa: branchId !== null,
  })
  // A change rereads the whole list instead of patching one row in, which keeps cuantos and total
  // in step with the rows. It is off without a branch, like the read.
  useRealtimeSubscription(['expenses'], cargarGastosEncargado, 'encargado-gastos-realtime', {
    filtro: filtroSucursal(branchId),
    activo: branchId !== null,
  })
  const [abierto, setAbierto] = useState(false)

  // Until the first answer gastos and total are undefined: the skeleton shows, the total is a dash
  // and VerMas gets 0 - 0 = 0. With a count of 120 and 50 rows loaded it gets 70.
  const { gastos, cuantos = 0, total } = datos ?? {}
  return (
    <Seccion
      titulo={
        <>
          <CirclePlus aria-hidden className="size-5 text-enfasis" />
          Registro de Gastos
        </>
      }
      descripcion={`Total registrado: ${total === undefined ? '—' : formatearMoneda(total, 'libros')}`}
      accion={
        <Button disabled={!branchId} onClick={() => setAbierto(true)} className="max-sm:w-full">
          Nuevo Gasto
        </Button>
      }
    >
      <AvisoDeLectura falla={falla} />
      {!gastos ? (
        <EsqueletoLista />
      ) : gastos.length === 0 ? (
        <EstadoVacio icono={ReceiptText} titulo="No hay gastos registrados" />
      ) : (
        <Tabla>
          <thead>
            <tr>
              <CeldaTitulo className="@max-md:hidden">Fecha</CeldaTitulo>
              <CeldaTitulo className="@max-md:w-full">Nombre</CeldaTitulo>
              <CeldaTitulo className="text-right">Monto</CeldaTitulo>
              <CeldaTitulo className="@max-2xl:hidden">Categoría</CeldaTitulo>
              <CeldaTitulo className="@max-md:pl-0">
                <span className="@max-md:sr-only">Evidencia</span>
              </CeldaTitulo>
            </tr>
          </thead>
          <tbody>
            {gastos.map(({ id, expense_date, name, amount, category, evidence_url }) => (
              <Fila key={id}>
                <Celda className="whitespace-nowrap text-muted-foreground @max-md:hidden">
                  {fechaEnLista(expense_date)}
                </Celda>
                <Celda className="font-medium">
                  {name}
                  <span className="block text-xs font-normal text-muted-foreground @2xl:hidden">
                    <span className="@md:hidden">
                      {fechaEnLista(expense_date)}
                      {category && ' · '}
                    </span>
                    {category && etiquetaDeCategoria(categoriasGasto, category)}
                  </span>
                </Celda>
                <Celda className="text-right whitespace-nowrap">{formatearMoneda(amount, 'libros')}</Celda>
                <Celda className="@max-2xl:hidden">{etiquetaDeCategoria(categoriasGasto, category)}</Celda>
                <Celda className="py-1.5 @max-md:pl-0 @max-md:not-has-[button]:invisible">
                  <VerComprobante referencia={evidence_url} nombre={name} titulo="Evidencia del Gasto" />
                </Celda>
              </Fila>
            ))}
          </tbody>
        </Tabla>
      )}
      <VerMas
        faltan={cuantos - (gastos?.length ?? cuantos)}
        onVer={() => {
          // Raised before the call, because leer takes the limit from the ref; the other way
          // round, the read could ask for the old number again.
          limite.current += TRAMO
          void cargarGastosEncargado()
        }}
      />
      {abierto && branchId && (
        <DialogoGasto
          branchId={branchId}
          onGuardado={() => void cargarGastosEncargado()}
          onCerrar={() => setAbierto(false)}
        />
      )}
    </Seccion>
  )
}
