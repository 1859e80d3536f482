import { CampoComprobante } from '@/core/archivos/CampoComprobante.tsx'
import { EntradaFecha } from '@/core/fechas/EntradaFecha.tsx'
import type { FormaRegistro } from '@/finance/registros/FormaRegistro.ts'
import { Campo } from '@/ui/Campo.tsx'
import { Entrada } from '@/ui/Entrada.tsx'
import { EntradaDinero } from '@/ui/EntradaDinero.tsx'
import { type OpcionDeSelector, Selector } from '@/ui/Selector.tsx'

interface CamposRegistroProps<Forma extends FormaRegistro> {
  readonly forma: Forma
  readonly onForma: (forma: Forma) => void
  readonly nombre: string
  readonly ejemplo: string
  readonly comprobante: string
  readonly categorias: readonly OpcionDeSelector<string>[]
  /** The receipt that is stored already, as a link that can be shown. */
  readonly guardado?: string | null
  /** Takes away the stored receipt. */
  readonly onQuitarGuardado?: () => void
  /** Whoever runs a branch writes down what he pays today. */
  readonly fechaFija?: boolean
}

/** The fields of an expense or an income, in a form of two columns. */
export function CamposRegistro<Forma extends FormaRegistro>({
  forma,
  onForma,
  nombre,
  ejemplo,
  comprobante,
  categorias,
  guardado = null,
  onQuitarGuardado,
  fechaFija,
}: CamposRegistroProps<Forma>) {
  return (
    <>
      <Campo etiqueta={nombre} className="col-span-2">
        <Entrada
          autoFocus
          placeholder={ejemplo}
          value={forma.nombre}
          onChange={({ target }) => onForma({ ...forma, nombre: target.value })}
        />
      </Campo>
      <Campo etiqueta="Monto">
        <EntradaDinero valor={forma.monto} onCambio={(monto) => onForma({ ...forma, monto })} />
      </Campo>
      <Campo etiqueta="Fecha">
        <EntradaFecha
          disabled={fechaFija}
          valor={forma.fecha}
          onCambio={(fecha) => onForma({ ...forma, fecha })}
          className="min-w-0"
        />
      </Campo>
      <Campo etiqueta="Categoría" className="col-span-2">
        <Selector
          valor={forma.categoria}
          onCambio={(categoria) => onForma({ ...forma, categoria })}
          opciones={categorias}
          placeholder="Seleccionar categoría"
        />
      </Campo>
      <CampoComprobante
        titulo={comprobante}
        valor={forma.foto ?? guardado}
        onCambio={(foto) => {
          onForma({ ...forma, foto })
          if (!foto) onQuitarGuardado?.()
        }}
        className="col-span-2"
      />
      <Campo etiqueta="Notas" className="col-span-2">
        <Entrada
          placeholder="Notas adicionales..."
          value={forma.notas}
          onChange={({ target }) => onForma({ ...forma, notas: target.value })}
        />
      </Campo>
    </>
  )
}
