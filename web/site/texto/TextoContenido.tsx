import { Fragment } from 'react'
import { bloquesDeTexto, textoEnLinea } from '@/site/texto/bloquesDeTexto.ts'
import { unirClases } from '@/ui/unirClases.ts'

interface TextoContenidoProps {
  readonly texto: string
  readonly className?: string | undefined
}

/** A text of the restaurant's own, with its titles, lists and bold words. It never holds links or code. */
export function TextoContenido({ texto, className }: TextoContenidoProps) {
  return (
    <div className={unirClases('grid gap-4 text-sm/relaxed text-muted-foreground', className)}>
      {bloquesDeTexto(texto).map((bloque, lugar) => {
        const clave = `${lugar}-${bloque.tipo}`
        switch (bloque.tipo) {
          case 'titulo':
            return (
              <h2 key={clave} className="mt-4 text-lg font-bold text-foreground first:mt-0">
                {bloque.texto}
              </h2>
            )
          case 'lista':
            return (
              <ul key={clave} className="grid list-disc gap-1 pl-5">
                {bloque.lineas.map((linea, numero) => (
                  // biome-ignore lint/suspicious/noArrayIndexKey: a list may say the same twice, and its lines never move.
                  <li key={numero}>
                    <Linea texto={linea} />
                  </li>
                ))}
              </ul>
            )
          default:
            return (
              <p key={clave} className="text-pretty">
                {bloque.lineas.map((linea, numero) => (
                  // biome-ignore lint/suspicious/noArrayIndexKey: as above.
                  <Fragment key={numero}>
                    {numero > 0 && <br />}
                    <Linea texto={linea} />
                  </Fragment>
                ))}
              </p>
            )
        }
      })}
    </div>
  )
}

function Linea({ texto }: { readonly texto: string }) {
  return textoEnLinea(texto).map(({ texto: trozo, fuerte }, lugar) =>
    // biome-ignore lint/suspicious/noArrayIndexKey: the pieces of a line never move.
    fuerte ? <strong key={lugar}>{trozo}</strong> : <Fragment key={lugar}>{trozo}</Fragment>,
  )
}
