import { useState } from 'react'
import type { FormaImpresora } from '@/printing/FormaImpresora.ts'
import { ImpresoraDeRed } from '@/printing/selector/ImpresoraDeRed.tsx'
import { ImpresoraInstalada } from '@/printing/selector/ImpresoraInstalada.tsx'
import { type Probar, PruebaImpresora } from '@/printing/selector/PruebaImpresora.tsx'
import { SelectorPapel } from '@/printing/selector/SelectorPapel.tsx'
import { validarImpresora } from '@/printing/selector/validarImpresora.ts'
import { Campo } from '@/ui/Campo.tsx'
import { Selector } from '@/ui/Selector.tsx'

interface ImpresoraComanderaEditorProps {
  readonly valor: FormaImpresora
  readonly onChange: (forma: FormaImpresora) => void
  /** What the option "no printer" is called. */
  readonly etiquetaNinguna?: string
  readonly conAncho?: boolean
  readonly onProbar?: Probar
  /** Tells the fields of several such forms on one page apart. */
  readonly idBase: string
}

/** Chooses a printer for kitchen tickets; whoever shows it keeps the choice and saves it. */
export function ImpresoraComanderaEditor({
  valor,
  onChange,
  etiquetaNinguna = 'Ninguna',
  conAncho = true,
  onProbar,
  idBase,
}: ImpresoraComanderaEditorProps) {
  // Counts the printers chosen, as the key of the test: its result belongs to the printer before.
  const [elegidas, setElegidas] = useState(0)
  const falta = validarImpresora(valor)
  const cambiar = (cambio: Partial<FormaImpresora>) => onChange({ ...valor, ...cambio })
  const elegir = (cambio: Partial<FormaImpresora>) => {
    setElegidas(elegidas + 1)
    cambiar(cambio)
  }
  return (
    <div className="grid gap-4">
      <Campo id={`${idBase}-tipo`} etiqueta="Impresora">
        <Selector
          valor={valor.tipo ?? 'ninguna'}
          onCambio={(tipo) => elegir({ tipo: tipo === 'ninguna' ? null : tipo })}
          opciones={[
            { valor: 'ninguna', etiqueta: etiquetaNinguna },
            { valor: 'red', etiqueta: 'Impresora de red (Wi-Fi o cable)' },
            { valor: 'local', etiqueta: 'Instalada en esta computadora (USB)' },
          ]}
        />
      </Campo>
      {valor.tipo === 'red' && (
        <ImpresoraDeRed idBase={idBase} valor={valor} onCambio={cambiar} onElegir={elegir} />
      )}
      {valor.tipo === 'local' && <ImpresoraInstalada idBase={idBase} valor={valor} onCambio={cambiar} />}
      {conAncho && valor.tipo && (
        <SelectorPapel
          id={`${idBase}-ancho`}
          ancho={valor.anchoMm}
          onCambio={(anchoMm) => cambiar({ anchoMm })}
        />
      )}
      {falta && <p className="text-sm text-destructive">{falta}</p>}
      {onProbar && valor.tipo && <PruebaImpresora key={elegidas} valor={valor} onProbar={onProbar} />}
    </div>
  )
}
