// @ts-check

/**
 * @typedef {{ ok: boolean, error?: string, confirmar?: boolean, aviso?: string, origin?: string }} Respuesta
 * @type {{ guardarRestaurante(direccion: string, confirmado: boolean): Promise<Respuesta> }}
 */
const caja = Reflect.get(window, 'tavrixCaja')

/**
 * @template {HTMLElement} Elemento
 * @param {string} id
 * @param {new () => Elemento} clase
 * @returns {Elemento}
 */
function elemento(id, clase) {
  const hallado = document.querySelector(id)
  if (hallado instanceof clase) return hallado
  throw new Error(`The screen has no ${id}`)
}

const campo = elemento('input', HTMLInputElement)
const continuar = elemento('#continuar', HTMLButtonElement)
const confirmar = elemento('#confirmar', HTMLButtonElement)
const error = elemento('#error', HTMLElement)
const aviso = elemento('#aviso', HTMLElement)

const parametros = new URLSearchParams(location.search)
const dominio = parametros.get('domain') || 'tavrix.mx'
elemento('#ejemplo', HTMLElement).textContent = `mirestaurante.${dominio}`
campo.value = parametros.get('actual') ?? ''
completar()
campo.focus()

campo.addEventListener('input', () => {
  aviso.hidden = true
  completar()
})
elemento('form', HTMLFormElement).addEventListener('submit', (evento) => {
  evento.preventDefault()
  aviso.hidden = true
  void guardar(false)
})
confirmar.addEventListener('click', () => void guardar(true))

/** Shows what a bare name becomes. */
function completar() {
  elemento('#sufijo', HTMLElement).textContent = /[.:]/.test(campo.value) ? '' : `.${dominio}`
}

/** @param {boolean} confirmado */
async function guardar(confirmado) {
  error.textContent = ''
  ocupar(true)
  try {
    const respuesta = await caja.guardarRestaurante(campo.value, confirmado)
    if (respuesta.confirmar) {
      elemento('#origen', HTMLElement).textContent = respuesta.origin ?? ''
      elemento('#texto', HTMLElement).textContent = respuesta.aviso ?? ''
      aviso.hidden = false
    } else if (!respuesta.ok) {
      aviso.hidden = true
      error.textContent = respuesta.error || 'No se pudo conectar.'
    }
  } catch {
    error.textContent = 'No se pudo conectar.'
  }
  ocupar(false)
}

/** @param {boolean} ocupada */
function ocupar(ocupada) {
  continuar.disabled = ocupada
  confirmar.disabled = ocupada
  continuar.textContent = ocupada ? 'Conectando…' : 'Continuar'
}
