import { CirclePlus, CircleStop, type LucideIcon, Pencil, Trash2 } from 'lucide-react'
import type { ReactNode } from 'react'
import { AvisoDeLectura } from '@/core/backend/AvisoDeLectura.tsx'
import { formatearMoneda } from '@/core/dinero/formatearMoneda.ts'
import { useBranch } from '@/core/sucursal/useBranch.ts'
import { BotonIcono } from '@/ui/BotonIcono.tsx'
import { Button } from '@/ui/Button.tsx'
import { ChipEstado } from '@/ui/ChipEstado.tsx'
import { EsqueletoLista } from '@/ui/EsqueletoLista.tsx'
import { EstadoVacio } from '@/ui/EstadoVacio.tsx'
import { Seccion } from '@/ui/Seccion.tsx'
import { Celda, CeldaTitulo, Fila, Tabla } from '@/ui/Tabla.tsx'
import { unirClases } from '@/ui/unirClases.ts'

interface LineaRecurrente {
  readonly id: string
  readonly nombre: string
  readonly monto: number
  readonly frecuencia: string
  readonly activo: boolean
  /** What else its columns say, by their titles. */
  readonly datos: readonly ReactNode[]
}

interface ListaRecurrenteProps {
  readonly titulo: string
  /** What the lines come to in a month, and of what. */
  readonly total: number
  readonly deQue?: string
  readonly icono: LucideIcon
  readonly agregar: string
  readonly vacia: string
  readonly columnas: readonly [nombre: string, monto: string, ...datos: string[]]
  /** Missing until they have been read. */
  readonly lineas: readonly LineaRecurrente[] | undefined
  readonly falla: boolean
  readonly onAgregar: () => void
  readonly onEditar: (id: string) => void
  /** Ends a line, or takes one out that had ended. */
  readonly onTerminar: (linea: LineaRecurrente) => void
  /** Stands above the list. */
  readonly children?: ReactNode
}

/** What is paid again and again. Where the card is too narrow for a table, each line becomes a small card of its own. */
export function ListaRecurrente({
  titulo,
  total,
  deQue,
  icono,
  agregar,
  vacia,
  columnas: [nombre, monto, ...datos],
  lineas,
  falla,
  onAgregar,
  onEditar,
  onTerminar,
  children,
}: ListaRecurrenteProps) {
  const { currentBranch, currentBranchId } = useBranch()
  const cerrada = currentBranch?.is_active === false
  return (
    <Seccion
      titulo={titulo}
      descripcion={
        <>
          Total mensual estimado:{' '}
          <strong className="font-semibold text-foreground tabular-nums">
            {lineas ? formatearMoneda(cerrada ? 0 : total, 'libros') : '—'}
          </strong>
          {deQue}. Los pagos se registran abajo.
        </>
      }
      accion={
        <Button disabled={!currentBranchId} onClick={onAgregar} className="max-sm:w-full">
          <CirclePlus aria-hidden />
          {agregar}
        </Button>
      }
    >
      {children}
      <AvisoDeLectura falla={falla} />
      {!lineas && currentBranchId ? (
        <EsqueletoLista />
      ) : !lineas?.length ? (
        <EstadoVacio icono={icono} titulo={vacia} />
      ) : (
        <Tabla>
          <thead className="@max-3xl:sr-only">
            <tr>
              <CeldaTitulo>{nombre}</CeldaTitulo>
              <CeldaTitulo className="text-right">{monto}</CeldaTitulo>
              <CeldaTitulo>Frecuencia</CeldaTitulo>
              {datos.map((dato) => (
                <CeldaTitulo key={dato}>{dato}</CeldaTitulo>
              ))}
              <CeldaTitulo>Estado</CeldaTitulo>
              <CeldaTitulo className="text-right">Acciones</CeldaTitulo>
            </tr>
          </thead>
          <tbody>
            {lineas.map((linea) => (
              <Fila
                key={linea.id}
                className="@max-3xl:flex @max-3xl:flex-wrap @max-3xl:items-center @max-3xl:gap-x-3 @max-3xl:gap-y-1 @max-3xl:p-3 @max-3xl:pb-1"
              >
                <Celda className="font-medium wrap-anywhere @max-3xl:basis-[calc(100%-8.5rem)] @max-3xl:p-0">
                  {linea.nombre}
                </Celda>
                <Celda className="text-right font-medium whitespace-nowrap @max-3xl:grow @max-3xl:basis-28 @max-3xl:p-0 @max-3xl:text-base">
                  {formatearMoneda(linea.monto, 'libros')}
                </Celda>
                <Celda className="@max-3xl:p-0 @max-3xl:text-muted-foreground">{linea.frecuencia}</Celda>
                {linea.datos.map((dato, lugar) => (
                  <Celda
                    key={datos[lugar]}
                    className={unirClases(
                      'py-1.5 @max-3xl:p-0 @max-3xl:text-muted-foreground @max-3xl:has-[[data-vacio]]:hidden',
                      lugar > 0 && '@max-3xl:order-2',
                    )}
                  >
                    {dato}
                  </Celda>
                ))}
                <Celda className="@max-3xl:order-1 @max-3xl:p-0">
                  <ChipEstado tono={linea.activo && !cerrada ? 'exito' : 'neutro'}>
                    {linea.activo && !cerrada ? 'Activo' : 'Inactivo'}
                  </ChipEstado>
                </Celda>
                <Celda className="py-1.5 @max-3xl:order-3 @max-3xl:ml-auto @max-3xl:p-0">
                  <div className="flex justify-end gap-1">
                    <BotonIcono
                      icono={Pencil}
                      etiqueta={`Editar ${linea.nombre}`}
                      onClick={() => onEditar(linea.id)}
                    />
                    <BotonIcono
                      icono={linea.activo ? CircleStop : Trash2}
                      etiqueta={`${linea.activo ? 'Terminar' : 'Quitar'} ${linea.nombre}`}
                      onClick={() => onTerminar(linea)}
                    />
                  </div>
                </Celda>
              </Fila>
            ))}
          </tbody>
        </Tabla>
      )}
    </Seccion>
  )
}

/** Says that a line has nothing in a column; where there are no columns, nothing has to be said. */
export const SinDato = ({ children }: { readonly children: string }) => <span data-vacio>{children}</span>
