/*
 * Draws whichever text field of the brand `clave` names. Label, help, limits and suggestions come
 * from `TEXTOS_MARCA`, so a field is changed there and not here.
 */
import { useId } from 'react'
import { type ClaveDeTexto, TEXTOS_MARCA } from '@/admin/marca/textosMarca.ts'
import { Campo } from '@/ui/Campo.tsx'
import { AreaTexto, Entrada } from '@/ui/Entrada.tsx'

interface CampoTextoMarcaProps {
  readonly clave: ClaveDeTexto
  /** The restaurant's name as the form holds it. */
  readonly nombre: string
  /**
   * Held by the form; what is typed comes back through `onCambio`.
   */
  readonly valor: string
  readonly onCambio: (valor: string) => void
}

export function CampoTextoMarca({ clave, nombre, valor, onCambio }: CampoTextoMarcaProps) {
  const { etiqueta, ayuda, arreglar, entrada, variasLineas, ancho, sugerencias } = TEXTOS_MARCA[clave]
  // Ties the input to its `datalist`. Several of these fields stand in one form, so a fixed id
  // would clash.
  const idSugerencias = useId()
  // `arreglar` runs on every change, not on leaving the field, so the form holds the corrected
  // text from the start.
  const escribir = (escrito: string) => onCambio(arreglar ? arreglar(escrito) : escrito)
  return (
    <Campo
      etiqueta={etiqueta}
      ayuda={ayuda?.(nombre.trim() || 'Tu restaurante')}
      {...(ancho && { className: '@lg:col-span-2' })}
    >
      {variasLineas ? (
        <AreaTexto
          rows={3}
          maxLength={entrada?.maxLength}
          value={valor}
          onChange={({ target }) => escribir(target.value)}
        />
      ) : (
        <Entrada
          autoComplete="off"
          {...entrada}
          {...(sugerencias && { list: idSugerencias })}
          value={valor}
          onChange={({ target }) => escribir(target.value)}
        />
      )}
      {sugerencias && (
        <datalist id={idSugerencias}>
          {sugerencias().map((una) => (
            <option key={una} value={una} />
          ))}
        </datalist>
      )}
    </Campo>
  )
}
