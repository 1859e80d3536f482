/*
 * Draws DNS records as a three-column table on wide screens and as stacked blocks on a phone, from
 * the same markup. On a phone the header row is left to screen readers alone, so the name and
 * value cells show small labels of their own; these are aria-hidden, or the column names would be
 * read twice. Name and value each get a button that copies exactly the text shown.
 */
import { BotonCopiar } from '@/builder/dominios/BotonCopiar.tsx'
import type { RegistroDns } from '@/builder/dominios/DominioSitio.ts'
import { Celda, CeldaTitulo, Fila, Tabla } from '@/ui/Tabla.tsx'

interface TablaRegistrosDnsProps {
  /**
   * Type and name together make the React key of a row, so two records that share both would
   * clash.
   */
  readonly registros: readonly RegistroDns[]
  readonly tituloValor?: string
}

/** Records as they are typed into a provider's panel. On a phone each column is a line of its own, to be seen whole. */
export function TablaRegistrosDns({ registros, tituloValor = 'Valor / Destino' }: TablaRegistrosDnsProps) {
  return (
    <Tabla>
      <thead className="max-sm:sr-only">
        <tr>
          <CeldaTitulo>Tipo</CeldaTitulo>
          <CeldaTitulo>Nombre / Host</CeldaTitulo>
          <CeldaTitulo>{tituloValor}</CeldaTitulo>
        </tr>
      </thead>
      <tbody>
        {registros.map(({ tipo, nombre, valor }) => (
          <Fila key={`${tipo} ${nombre}`} className="max-sm:grid max-sm:py-1.5">
            <Celda className="font-medium max-sm:py-1.5">{tipo}</Celda>
            {[nombre, valor].map((texto, i) => (
              <Celda key={i === 0 ? 'nombre' : 'valor'} className="max-sm:py-1.5">
                <span aria-hidden className="text-xs text-muted-foreground sm:hidden">
                  {i === 0 ? 'Nombre / Host' : tituloValor}
                </span>
                <span className="flex items-center justify-between gap-1 font-mono text-[0.8125rem]">
                  <span className={i === 0 ? 'whitespace-nowrap' : 'break-all sm:min-w-32'}>{texto}</span>
                  <BotonCopiar valor={texto} />
                </span>
              </Celda>
            ))}
          </Fila>
        ))}
      </tbody>
    </Tabla>
  )
}
