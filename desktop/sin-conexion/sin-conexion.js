// @ts-check

/** @type {{ reintentar(destino: string): void }} */
const caja = Reflect.get(window, 'tavrixCaja')
const ESPERA_S = 15
const destino = new URLSearchParams(location.search).get('destino') ?? ''
const reintentar = () => caja.reintentar(destino)

document.querySelector('button')?.addEventListener('click', reintentar)

let segundos = ESPERA_S
setInterval(() => {
  segundos -= 1
  if (segundos <= 0) {
    segundos = ESPERA_S
    reintentar()
  }
  const nota = document.querySelector('#nota')
  if (nota) nota.textContent = `Reintento automático en ${segundos} s`
}, 1000)
