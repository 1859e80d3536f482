import type { ReactNode } from 'react'
import { fechaEnLista } from '@/finance/libros/fechasDeLibros.ts'
import { Celda, CeldaTitulo, Fila } from '@/ui/Tabla.tsx'

// Where the card around them is too narrow for six columns, each row becomes a small card: name and amount, and below
// them the rest, as many lines as it takes. The headings are left to screen readers.

interface TitulosRegistroProps {
  readonly nombre: string
  readonly comprobante: string
}

/** The headings of a list of the books. */
export function TitulosRegistro({ nombre, comprobante }: TitulosRegistroProps) {
  return (
    <thead className="@max-4xl:sr-only">
      <tr>
        <CeldaTitulo>Fecha</CeldaTitulo>
        <CeldaTitulo>{nombre}</CeldaTitulo>
        <CeldaTitulo className="text-right">Monto</CeldaTitulo>
        <CeldaTitulo>Categoría</CeldaTitulo>
        <CeldaTitulo>{comprobante}</CeldaTitulo>
        <CeldaTitulo className="text-right">Acciones</CeldaTitulo>
      </tr>
    </thead>
  )
}

interface FilaRegistroProps {
  readonly fecha: string
  readonly nombre: string
  readonly monto: ReactNode
  readonly categoria: string
  readonly comprobante: ReactNode
  readonly acciones: ReactNode
  /** What else there is to say about it. */
  readonly children?: ReactNode
}

/** An expense or an income in its list. */
export function FilaRegistro({
  fecha,
  nombre,
  monto,
  categoria,
  comprobante,
  acciones,
  children,
}: FilaRegistroProps) {
  return (
    <Fila className="@max-4xl:flex @max-4xl:flex-wrap @max-4xl:items-center @max-4xl:gap-x-3 @max-4xl:gap-y-0.5 @max-4xl:px-3 @max-4xl:pt-3 @max-4xl:pb-1">
      <Celda className="whitespace-nowrap text-muted-foreground @max-4xl:order-3 @max-4xl:p-0 @max-4xl:text-xs">
        {fechaEnLista(fecha)}
      </Celda>
      <Celda className="min-w-40 wrap-anywhere @max-4xl:order-1 @max-4xl:basis-[calc(100%-8.5rem)] @max-4xl:p-0">
        <p className="font-medium">{nombre}</p>
        <div className="text-xs text-muted-foreground">{children}</div>
      </Celda>
      <Celda className="text-right font-medium whitespace-nowrap @max-4xl:order-2 @max-4xl:grow @max-4xl:basis-28 @max-4xl:self-start @max-4xl:p-0 @max-4xl:text-base">
        {monto}
      </Celda>
      <Celda className="@max-4xl:order-4 @max-4xl:p-0 @max-4xl:text-xs @max-4xl:text-muted-foreground">
        {categoria}
      </Celda>
      <Celda className="py-1.5 @max-4xl:order-5 @max-4xl:p-0 @max-4xl:not-has-[button]:hidden">
        {comprobante}
      </Celda>
      <Celda className="py-1.5 @max-4xl:order-6 @max-4xl:ml-auto @max-4xl:p-0">
        <div className="flex items-center justify-end gap-1">{acciones}</div>
      </Celda>
    </Fila>
  )
}
