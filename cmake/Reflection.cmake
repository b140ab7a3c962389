# reflect(TARGET FOLDER...): runs the header tool over the target's public and private headers and adds the code it writes.
function(reflect target)
endfunction()
