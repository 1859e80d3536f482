import type { ReactNode } from 'react'
import { enEstado } from '@/admin/checklists/grupos.ts'
import { ListaPorTandas } from '@/admin/checklists/ListaPorTandas.tsx'
import { ListaPestanas, PanelPestana, Pestana, Pestanas } from '@/ui/Pestanas.tsx'

interface PestanasPorEstadoProps<Cosa extends { readonly status: string }, Grupo extends string> {
  readonly lista: readonly Cosa[]
  /** The states that each tab shows. */
  readonly grupos: Readonly<Record<Grupo, readonly Cosa['status'][]>>
  /** The first one is open. */
  readonly pestanas: readonly { readonly valor: Grupo; readonly etiqueta: string; readonly vacio: string }[]
  /** What adds something to the list. */
  readonly boton: ReactNode
  /** What stands below the list of a tab. */
  readonly pie?: Partial<Record<Grupo, ReactNode>>
  readonly children: (cosa: Cosa) => ReactNode
}

/** A list in tabs, by how far each thing in it is. */
export function PestanasPorEstado<
  Cosa extends { readonly id: string; readonly status: string },
  Grupo extends string,
>({ lista, grupos, pestanas, boton, pie, children }: PestanasPorEstadoProps<Cosa, Grupo>) {
  const llenas = pestanas.map((pestana) => ({ ...pestana, suyas: enEstado(lista, grupos[pestana.valor]) }))
  return (
    <Pestanas defaultValue={pestanas[0]?.valor}>
      <div className="flex flex-wrap-reverse items-center gap-3">
        <ListaPestanas interior className="min-w-0 flex-1 basis-96">
          {llenas.map(({ valor, etiqueta, suyas }) => (
            <Pestana key={valor} value={valor}>
              {etiqueta} ({suyas.length})
            </Pestana>
          ))}
        </ListaPestanas>
        {boton}
      </div>
      {llenas.map(({ valor, suyas, vacio }) => (
        <PanelPestana key={valor} value={valor}>
          <ListaPorTandas lista={suyas} vacio={vacio}>
            {children}
          </ListaPorTandas>
          {pie?.[valor]}
        </PanelPestana>
      ))}
    </Pestanas>
  )
}
