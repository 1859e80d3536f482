import type { SyntheticEvent } from 'react'

/** What a picture does when it cannot be loaded: it shows the other address first, and gives up when that fails too. */
export function alFallarImagen(respaldo: string | null | undefined, alRendirse: () => void) {
  return ({ currentTarget: imagen }: SyntheticEvent<HTMLImageElement>) => {
    if (respaldo && imagen.getAttribute('src') !== respaldo) imagen.src = respaldo
    else alRendirse()
  }
}
